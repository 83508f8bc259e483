import { useQuery } from '@tanstack/react-query';
import type { FeedVisibility } from '#core/api/feed.ts';
import { Button } from '#shell/ui/Button.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#shell/ui/Select.tsx';
import { feedTopicsQuery } from '../feedQueries.ts';

interface ChoiceProps<Value> {
  value: Value;
  onChange: (value: Value) => void;
}

const trigger = 'text-2sm h-9 w-auto gap-1 rounded-full pr-2 pl-3';

/** An item of a select can't have the empty value. */
const NO_TOPIC = ':none';

/** The topic to send with a post. A draft may name one that has been deleted since: that is none. */
export function useTopicToSend(topicId: string | null): string | undefined {
  const { data } = useQuery(feedTopicsQuery);
  if (!data) return topicId ?? undefined;
  return data.topics.find(({ id }) => id === topicId)?.id;
}

export function TopicChoice({ value, onChange }: ChoiceProps<string | null>) {
  const { data, isLoadingError, refetch } = useQuery(feedTopicsQuery);
  const chosen = useTopicToSend(value) ?? NO_TOPIC;
  if (isLoadingError) {
    return (
      <Button variant="outline" size="sm" onClick={() => void refetch()} className="rounded-full">
        话题加载失败，重试
      </Button>
    );
  }
  return (
    <Select value={data && chosen} onValueChange={(id) => onChange(id === NO_TOPIC ? null : id)}>
      <SelectTrigger aria-label="选择话题" data-testid="feed-composer-topic" className={`${trigger} max-w-32`}>
        <SelectValue placeholder={value ? '加载中...' : '话题'} />
      </SelectTrigger>
      <SelectContent>
        <SelectItem value={NO_TOPIC}>话题</SelectItem>
        {data?.topics.map(({ id, name }) => (
          <SelectItem key={id} value={id}>
            #{name}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}

export const VisibilityChoice = ({ value, onChange }: ChoiceProps<FeedVisibility>) => (
  <Select value={value} onValueChange={(chosen) => onChange(chosen === 'public' ? 'public' : 'circle')}>
    <SelectTrigger aria-label="谁可以看" data-testid="feed-composer-visibility" className={trigger}>
      <SelectValue />
    </SelectTrigger>
    <SelectContent align="end">
      <SelectItem value="circle">朋友圈</SelectItem>
      <SelectItem value="public">公开</SelectItem>
    </SelectContent>
  </Select>
);

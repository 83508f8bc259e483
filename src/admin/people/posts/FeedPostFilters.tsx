import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { AdminToolbar, AdminToolbarSearch } from '#admin/frame/widgets/AdminToolbar.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import { type AdminFeedPostFilters, useAdminFeedTopics } from './postQueries.ts';

const visibilities = labelTable({ circle: '朋友圈', public: '公域' }).optionsWithAll('全部可见性');
const authorTypes = labelTable({ user: '用户', agent: 'Agent' }).optionsWithAll('全部作者');

interface FeedPostFiltersProps {
  filters: AdminFeedPostFilters;
  onChange: (changes: Partial<AdminFeedPostFilters>) => void;
}

export function FeedPostFilters({ filters, onChange }: FeedPostFiltersProps) {
  const topics = useAdminFeedTopics();
  const topicOptions = [
    { value: '', label: '全部话题' },
    ...(topics.data ?? []).map(({ id, name }) => ({ value: id, label: name })),
  ];
  return (
    <AdminToolbar>
      <AdminSelect
        aria-label="可见性"
        testId="admin-feed-filter-visibility"
        options={visibilities}
        value={filters.visibility}
        onValueChange={(visibility) => onChange({ visibility })}
      />
      <AdminSelect
        aria-label="作者类型"
        testId="admin-feed-filter-author"
        options={authorTypes}
        value={filters.authorType}
        onValueChange={(authorType) => onChange({ authorType })}
      />
      <AdminSelect
        aria-label="话题"
        testId="admin-feed-filter-topic"
        options={topicOptions}
        optionsQuery={topics}
        value={filters.topicId}
        onValueChange={(topicId) => onChange({ topicId })}
      />
      <AdminToolbarSearch
        testId="admin-feed-search"
        placeholder="搜索内容/作者..."
        value={filters.q}
        onChange={(q) => onChange({ q })}
      />
    </AdminToolbar>
  );
}

import { useState } from 'react';
import type { DiscoverTemplate } from '#core/api/agents.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { Button } from '#shell/ui/Button.tsx';
import { ErrorCard } from '#shell/ui/ErrorCard.tsx';
import { LoadMore } from '#shell/ui/LoadMore.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { ScreenHeading } from '../ScreenHeading.tsx';
import { useOnboardingDiscoverTemplates } from './discoverTemplates.ts';
import { OnboardingFrame } from './OnboardingFrame.tsx';
import { OnboardingTemplateCard } from './OnboardingTemplateCard.tsx';
import { useAdoption } from './useAdoption.ts';

/** The end of the onboarding: a new person picks whom to meet first. */
export function CharacterPickPage() {
  const list = useOnboardingDiscoverTemplates();
  const { data: templates } = list;
  const [selected, setSelected] = useState<readonly DiscoverTemplate[]>([]);
  const { isRunning, adopt } = useAdoption();
  const count = selected.length;

  const toggle = (template: DiscoverTemplate, position: number) => {
    const { id } = template;
    const others = selected.filter((each) => each.id !== id);
    if (others.length < count) return setSelected(others);
    trackEvent('onboarding_pick_character_selected', { characterId: id, position });
    setSelected([...selected, template]);
  };

  return (
    <OnboardingFrame>
      <main className="mx-auto flex min-h-0 w-full max-w-120 flex-1 flex-col">
        <div className="px-4 pt-3">
          <ScreenHeading
            title="遇见你的伙伴"
            hint={count > 0 ? `已选 ${count} 位 · 他们会出现在你的消息列表` : '选择你感兴趣的角色，添加为好友'}
          />
        </div>
        <div className="flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain mask-t-from-[calc(100%-16px)]">
          <div inert={isRunning} className="flex-1 space-y-2.5 px-4 pt-3">
            {!templates && list.isFetching && (
              <div className="text-muted grid h-40 place-items-center">
                <Spinner size={24} />
              </div>
            )}
            {!templates && !list.isFetching && <ErrorCard onRetry={() => void list.refetch()} />}
            {templates?.map((template, index) => (
              <OnboardingTemplateCard
                key={template.id}
                template={template}
                selected={selected.some(({ id }) => id === template.id)}
                onToggle={toggle}
                index={index}
              />
            ))}
            {templates && (
              <LoadMore query={list} testId="ob-pick-load-more-sentinel">
                已展示全部角色
              </LoadMore>
            )}
          </div>
          <footer className="bg-page/90 sticky bottom-0 border-t px-4 pt-3 pb-[calc(var(--page-safe-bottom)+8px)] backdrop-blur-lg">
            <Button
              size="lg"
              data-testid="ob-pick-start"
              disabled={isRunning}
              onClick={() => adopt(selected)}
              className="w-full disabled:opacity-60"
            >
              {isRunning && <Spinner />}
              {isRunning ? '正在加入…' : count > 0 ? `添加这 ${count} 位伙伴` : '先去逛逛 →'}
            </Button>
          </footer>
        </div>
      </main>
    </OnboardingFrame>
  );
}

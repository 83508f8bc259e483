import { useStore } from 'zustand';
import { Button } from '#shell/ui/Button.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import { UnderlineTabBar } from '#shell/ui/UnderlineTabBar.tsx';
import { ScreenHeading } from '../ScreenHeading.tsx';
import type { ScreenProps } from './campaign.ts';
import { SoulmatePanel } from './SoulmatePanel.tsx';

export function ResultScreen({ campaign }: ScreenProps) {
  const { reading, tab, tip } = useStore(campaign.store);
  if (!reading) return null;
  const { persona, meta, tabs } = reading;
  return (
    <div className="grid gap-12 pt-10 md:grid-cols-[1fr_320px] md:items-start md:pt-20">
      <div className="md:sticky md:top-20">
        <ScreenHeading
          title={
            <>
              {persona.name} <span aria-hidden="true">{persona.emoji}</span>
            </>
          }
          className="theme-font-serif p-0 text-left"
        />
        <p className="text-muted mt-2 text-sm">{meta}</p>
        <UnderlineTabBar
          tabs={tabs}
          activeTab={tab}
          onSelect={campaign.showTab}
          tabTestIdPrefix="result-tab"
          className="mt-8"
        />
        <p role="tabpanel" className="min-h-36 py-5 text-base leading-7 text-pretty">
          {tabs.find(({ id }) => id === tab)?.content}
        </p>
        <Button data-testid="fortune-share" onClick={() => campaign.goTo('share')} className="w-full md:w-40">
          一键分享
        </Button>
        {tip && (
          <div className="mt-4 flex items-center gap-2">
            <FormError className="flex-1">{tip}</FormError>
            <Button variant="outline" size="sm" onClick={campaign.saveAgain}>
              重试
            </Button>
          </div>
        )}
      </div>
      <SoulmatePanel campaign={campaign} reading={reading} />
    </div>
  );
}

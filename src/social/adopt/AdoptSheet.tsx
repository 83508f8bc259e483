import { Compass, Plus, X } from 'lucide-react';
import { useState } from 'react';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { ResponsiveFullscreenSheet } from '#shell/overlays/ResponsiveFullscreenSheet.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { UnderlineTabBar } from '#shell/ui/UnderlineTabBar.tsx';
import { AdoptCreateTab } from './AdoptCreateTab.tsx';
import { AdoptDiscoverTab } from './AdoptDiscoverTab.tsx';
import type { AdoptCharacter } from './adoptQueries.ts';
import { AdoptTemplateDetail } from './AdoptTemplateDetail.tsx';

const createTab = { id: 'create', label: '创建', Icon: Plus } as const;
const adoptTab = { id: 'adopt', label: '发现', Icon: Compass } as const;
const tabs = [createTab, adoptTab];
type AdoptTab = (typeof tabs)[number]['id'];

/** Two ways to a new character: write one, or adopt a template. */
export function AdoptSheet({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const isDesktop = useIsDesktop();
  const [tab, setTab] = useState<AdoptTab>('adopt');
  const [template, setTemplate] = useState<AdoptCharacter>();
  const { label: title } = tab === 'create' ? createTab : adoptTab;
  const close = () => {
    setTemplate(undefined);
    onClose();
  };

  return (
    <ResponsiveFullscreenSheet
      isOpen={isOpen}
      onClose={close}
      aria-label={template?.name || title}
      showBackdrop={isDesktop}
      mobileClassName="flex flex-col"
      desktopClassName="flex h-[85dvh] w-5xl flex-col overflow-hidden"
    >
      {template ? (
        <AdoptTemplateDetail template={template} onBack={() => setTemplate(undefined)} onClose={close} />
      ) : (
        <>
          <header className="flex shrink-0 items-center justify-between border-b pt-(--page-safe-top) pr-2 pl-4 md:pt-2 md:pr-3 md:pl-6">
            {isDesktop ? (
              <UnderlineTabBar tabs={tabs} activeTab={tab} onSelect={setTab} className="border-0" />
            ) : (
              <h2 className="py-3 text-base">{title}</h2>
            )}
            <Button variant="ghost" size="icon" aria-label="关闭" onClick={close}>
              <X size={20} />
            </Button>
          </header>
          {/* The form's submit bar is fixed: containment keeps it inside this box, clear of the tabs. */}
          <div className="min-h-0 flex-1 contain-layout">
            <div key={tab} className="h-full overflow-y-auto overscroll-contain p-4 md:p-6">
              {tab === 'create' ? <AdoptCreateTab /> : <AdoptDiscoverTab onSelect={setTemplate} />}
            </div>
          </div>
          {!isDesktop && <BottomTabs activeTab={tab} onSelect={setTab} />}
        </>
      )}
    </ResponsiveFullscreenSheet>
  );
}

const BottomTabs = ({ activeTab, onSelect }: { activeTab: AdoptTab; onSelect: (tab: AdoptTab) => void }) => (
  <div role="tablist" className="flex shrink-0 border-t pb-(--safe-bottom)">
    {tabs.map(({ id, label, Icon }) => (
      <button
        key={id}
        type="button"
        role="tab"
        aria-selected={id === activeTab}
        onClick={() => onSelect(id)}
        className="text-muted aria-selected:text-accent flex min-h-16 flex-1 flex-col items-center justify-center gap-1 text-xs -outline-offset-2 aria-selected:font-medium"
      >
        <Icon size={20} />
        {label}
      </button>
    ))}
  </div>
);

import { useDeferredValue, useState, type ReactNode } from 'react';
import { TabbedPageHeader } from '#shell/layout/TabbedPageHeader.tsx';
import { BadgeDot } from '#shell/ui/BadgeDot.tsx';
import { useScopeBadge } from '#shell/ui/badges.ts';
import { SnapPager } from '#shell/ui/SnapPager.tsx';

const pages = ['messages', 'contacts'] as const;
type HomePage = (typeof pages)[number];

interface PhoneHomeProps {
  firstPage: HomePage;
  quickActions: ReactNode;
  conversations: ReactNode;
  contacts: ReactNode;
}

/** Conversations and contacts on a phone, side by side to be swiped. */
export function PhoneHome({ firstPage, quickActions, conversations, contacts }: PhoneHomeProps) {
  const [page, setPage] = useState(firstPage);
  // They mostly begin out of view: the conversations are painted first.
  const deferredContacts = useDeferredValue(contacts, null);
  const badge = useScopeBadge('contacts');
  const contactsLabel = (
    <span className="relative">
      通讯录
      <BadgeDot {...badge} data-testid="msg-home-tab-contacts-badge" className="absolute -top-1 left-full" />
    </span>
  );
  return (
    <div className="page-ambient flex h-full flex-col">
      <TabbedPageHeader
        title="消息"
        hideTitleOnMobile
        tabs={[
          { id: 'messages', label: '消息' },
          { id: 'contacts', label: contactsLabel },
        ]}
        activeTab={page}
        onSelect={setPage}
        tabsTestId="msg-home-tabs"
        tabTestIdPrefix="msg-home-tab"
        rightAction={quickActions}
        tabsClassName="box-content min-h-13 px-4 pt-(--safe-top)"
      />
      <SnapPager
        pages={pages}
        active={page}
        onActiveChange={setPage}
        testId="msg-home-pager"
        pageTestIdPrefix="msg-home-page"
        className="min-h-0 flex-1"
      >
        {(shown) =>
          shown === 'messages' ? (
            conversations
          ) : (
            <div className={`transition-opacity duration-160 ${page === 'contacts' ? '' : 'opacity-98'}`}>
              {deferredContacts}
            </div>
          )
        }
      </SnapPager>
    </div>
  );
}

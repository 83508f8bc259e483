import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { safeHref } from '#core/lib/safeHref.ts';
import { Button } from '#shell/ui/Button.tsx';
import { activeAnnouncementsQuery, addDismissedAnnouncementId, loadDismissedAnnouncementIds } from './announcements.ts';
import { NoticeCard } from './NoticeCard.tsx';

/** The active announcements, one after another, until each has been dismissed on this device. */
export function AnnouncementOverlay() {
  const client = useQueryClient();
  const { data: announcements } = useQuery(activeAnnouncementsQuery);
  // This stays mounted from page to page. What is still fresh isn't asked for again.
  const { pathname } = useLocation();
  useEffect(() => void client.prefetchQuery(activeAnnouncementsQuery), [client, pathname]);

  const [dismissed, setDismissed] = useState(loadDismissedAnnouncementIds);
  const current = announcements?.find(({ id }) => !dismissed.includes(id));
  const link = safeHref(current?.linkUrl);

  const dismiss = () => {
    if (!current) return;
    addDismissedAnnouncementId(current.id);
    setDismissed([...dismissed, current.id]);
  };

  return (
    <NoticeCard
      isOpen={current !== undefined}
      onDismiss={dismiss}
      testId="announcement-notice"
      testIdPrefix="announcement-notice"
      title={current?.title}
      actions={
        <>
          {link && (
            <Button asChild variant="outline">
              <a href={link} target="_blank" rel="noopener noreferrer" onClick={dismiss}>
                {current?.linkLabel || '查看详情'}
              </a>
            </Button>
          )}
          <Button onClick={dismiss}>我知道了</Button>
        </>
      }
    >
      {current?.summary && <p className="text-muted mt-2 text-sm text-pretty whitespace-pre-line">{current.summary}</p>}
      {current && current.highlights.length > 0 && (
        <ul className="mt-4 list-disc space-y-1.5 pl-5 text-sm">
          {current.highlights.map((highlight) => (
            <li key={highlight}>{highlight}</li>
          ))}
        </ul>
      )}
    </NoticeCard>
  );
}

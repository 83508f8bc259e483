import { ChevronRight } from 'lucide-react';
import type { MouseEvent } from 'react';
import { ConversationAvatar } from '#conversations/list/ConversationAvatar.tsx';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { Conversation } from '#core/messages/types.ts';

interface ContactRowProps {
  conversation: Conversation;
  subtitle?: string | null;
  isSelected: boolean;
  /** Leads to another page. */
  hasChevron: boolean;
  onClick: () => void;
  onContextMenu: (event: MouseEvent) => void;
  testId: string;
}

export const ContactRow = ({ conversation, subtitle, isSelected, hasChevron, testId, ...on }: ContactRowProps) => (
  <button
    type="button"
    {...on}
    data-testid={testId}
    aria-current={isSelected || undefined}
    className={mergeClassNames(
      'flex w-full items-center gap-3 rounded-lg px-3 py-2.5 text-left -outline-offset-2 transition-colors select-none',
      // Most rows of a long list are out of view.
      '[contain-intrinsic-height:auto_64px] [content-visibility:auto]',
      isSelected ? 'bg-raised' : 'hover:bg-raised/60',
    )}
  >
    <ConversationAvatar conversation={conversation} />
    <span className="min-w-0 flex-1">
      <span data-testid={`${testId}-name`} className="text-md block truncate font-medium">
        {conversation.name}
      </span>
      {subtitle && <span className="text-2sm text-muted block truncate">{subtitle}</span>}
    </span>
    {hasChevron && <ChevronRight aria-hidden="true" className="text-faint size-4 shrink-0" />}
  </button>
);

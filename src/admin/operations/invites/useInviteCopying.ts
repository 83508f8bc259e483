import { useMemo } from 'react';
import type { InviteCode } from '#core/api/admin/invites.ts';
import { copyTextToClipboard } from '#core/platform/clipboard.ts';
import { logger } from '#core/platform/logger.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { useNotice } from '#shell/ui/useNotice.ts';

const COPIED_MARK_MS = 2000;

export type InviteCopying = ReturnType<typeof useInviteCopying>;

/** Copies a code or its link; either marks the code as copied for a moment. */
export function useInviteCopying(onNotice: (message: string) => void) {
  const { copy_success } = useI18n().admin.invite_codes_meta;
  const [copiedId, markCopied] = useNotice(COPIED_MARK_MS);
  return useMemo(() => {
    async function copy(id: string, text: string, success: string, failure: string) {
      try {
        await copyTextToClipboard(text);
        markCopied(id);
        onNotice(success);
      } catch (error) {
        logger.error(failure, error);
      }
    }
    return {
      copiedId,
      copyCode: ({ id, code }: InviteCode) => copy(id, code, copy_success, 'Failed to copy:'),
      copyLink: ({ id, code }: InviteCode) =>
        copy(id, `${location.origin}/login?invite=${code}`, '邀请链接已复制', 'Failed to copy link:'),
    };
  }, [copiedId, copy_success, markCopied, onNotice]);
}

import { memo } from 'react';
import { parseSystemRichCard } from '#core/messages/richCards.ts';
import { CharacterInvitationCard } from './CharacterInvitationCard.tsx';
import { CharacterPresetCardGroup } from './CharacterPresetCardGroup.tsx';
import { WechatQrCodeCard } from './WechatQrCodeCard.tsx';

interface SystemRichCardViewProps {
  rawContent: string;
  contentType?: string;
  'data-testid'?: string;
}

/** A system message that is a card. The first card of the message says which form it takes. */
export const SystemRichCardView = memo(function SystemRichCardView({
  rawContent,
  contentType,
  'data-testid': testId,
}: SystemRichCardViewProps) {
  const message = parseSystemRichCard(rawContent, contentType);
  const first = message?.cards[0];
  if (!first) return null;
  if (first.kind === 'character_preset')
    return <CharacterPresetCardGroup cards={message.cards} selection={message.selection} testId={testId} />;
  return (
    <div data-testid={testId} className="flex justify-center">
      {first.kind === 'wechat_qrcode' ? <WechatQrCodeCard card={first} /> : <CharacterInvitationCard card={first} />}
    </div>
  );
});

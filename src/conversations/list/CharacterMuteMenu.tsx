import { useMutation } from '@tanstack/react-query';
import { BellOff } from 'lucide-react';
import { useCallback, useState, type ReactNode } from 'react';
import { patchPerCharacterPreference } from '#core/api/settings.ts';
import { proactiveQueryKeys } from '#core/query/keys.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { MenuItem, PopoverMenu } from '#shell/overlays/PopoverMenu.tsx';

interface MutedCharacter {
  characterId: string;
  characterName: string;
  /** Where in the viewport the menu was asked for. */
  position: { x: number; y: number };
}

interface CharacterMuteMenuProps extends MutedCharacter {
  isOpen: boolean;
  onClose: () => void;
}

const HOUR_MS = 3_600_000;

const muteEnds = [
  { key: '1h', label: '静音 1 小时', until: () => Date.now() + HOUR_MS },
  { key: 'today', label: '静音今天', until: () => new Date().setHours(23, 59, 59, 999) },
  { key: '3d', label: '静音 3 天', until: () => Date.now() + 72 * HOUR_MS },
];

const WIDTH_PX = 168;
const HEIGHT_PX = 136;

/** Keeps a character from writing unasked for a while. */
function CharacterMuteMenu({ characterId, characterName, position, isOpen, onClose }: CharacterMuteMenuProps) {
  const { mutate, isPending } = useMutation({
    mutationFn: (until: number) =>
      patchPerCharacterPreference(characterId, { enabled: false, muteUntil: new Date(until).toISOString() }),
    onSuccess(preferences, _until, _before, { client }) {
      trackEvent('conversation_muted', { conversationId: characterId });
      client.setQueryData(proactiveQueryKeys.pushPreferences(), preferences);
      onClose();
    },
  });
  return (
    <PopoverMenu
      isOpen={isOpen}
      onClose={onClose}
      label={characterName}
      testId={`contact-row-context-menu-${characterId}`}
      place={{
        left: Math.max(8, Math.min(position.x, window.innerWidth - WIDTH_PX - 8)),
        top: Math.max(8, Math.min(position.y, window.innerHeight - HEIGHT_PX - 8)),
      }}
      className="w-42"
    >
      {muteEnds.map(({ key, label, until }) => (
        <MenuItem
          key={key}
          icon={BellOff}
          label={label}
          disabled={isPending}
          testId={`contact-mute-character-${characterId}-${key}`}
          onClick={() => mutate(until())}
        />
      ))}
    </PopoverMenu>
  );
}

/** The menu of a list of characters, and the function that opens it for one of them. */
export function useCharacterMuteMenu(): [menu: ReactNode, open: (character: MutedCharacter) => void] {
  const [menu, setMenu] = useState<MutedCharacter & { isOpen: boolean }>({
    isOpen: false,
    characterId: '',
    characterName: '',
    position: { x: 0, y: 0 },
  });
  const open = useCallback((character: MutedCharacter) => setMenu({ ...character, isOpen: true }), []);
  const close = () => setMenu((shown) => ({ ...shown, isOpen: false }));
  return [<CharacterMuteMenu key="mute-menu" {...menu} onClose={close} />, open];
}

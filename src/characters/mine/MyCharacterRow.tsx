import { Pencil, Trash2 } from 'lucide-react';
import type { OwnCharacter } from '#core/api/characters.ts';
import { characterProfilePath, paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { Button } from '#shell/ui/Button.tsx';

export function MyCharacterRow({ character, onDelete }: { character: OwnCharacter; onDelete: () => void }) {
  const navigation = useStackNavigation();
  const { id, name } = character;
  const testId = `my-characters-item-${id}`;
  return (
    <div data-testid={testId} className="flex items-center pr-2">
      <button
        type="button"
        data-testid={`${testId}-open`}
        {...navigation.linkTo(characterProfilePath(id))}
        className="flex min-h-16 min-w-0 flex-1 items-center gap-3 rounded-2xl py-3 pr-1 pl-4 text-left -outline-offset-2"
      >
        <Avatar
          src={character.avatarUrl}
          variants={character.avatarVariants}
          name=""
          size="lg"
          className="rounded-lg"
        />
        <span className="min-w-0">
          <span className="text-md block truncate font-medium">{name}</span>
          <span className="text-muted text-2sm block truncate">
            {character.currentStatus?.trim() || character.world?.name || '我创建的角色'}
          </span>
        </span>
      </button>
      <Button
        variant="ghost"
        size="sm"
        data-testid={`${testId}-edit`}
        aria-label={`编辑 ${name}`}
        {...navigation.linkTo(paths.editCharacter(id))}
        className="gap-1 px-2"
      >
        <Pencil size={16} />
        编辑
      </Button>
      <Button
        variant="ghost"
        size="icon"
        data-testid={`${testId}-delete`}
        aria-label={`删除 ${name}`}
        onClick={onDelete}
        className="hover:bg-destructive-soft hover:text-destructive"
      >
        <Trash2 size={16} />
      </Button>
    </div>
  );
}

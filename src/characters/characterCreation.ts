import { updateAgent } from '#core/api/agents.ts';
import { type CharacterInput, createCharacter, updateCharacter } from '#core/api/characters.ts';
import { getOrCreateConversation } from '#core/api/conversations.ts';
import { queryClient } from '#core/query/client.ts';
import { type CharacterValues, toCharacterInput } from './characterInput.ts';
import { invalidateCharacters } from './characterQueries.ts';

interface Submission {
  values: CharacterValues;
  openingLine?: string;
  /** Makes the character in another way than by the plain request, and gives its id. */
  create?: (input: CharacterInput) => Promise<string>;
  /** The character and its opening line are stored; only the chat is still to open. */
  onSaved?: (characterId: string) => void;
}

export interface CharacterCreation {
  /** Gives the id of the chat with the new character. */
  submit: (submission: Submission) => Promise<string>;
}

const createByRequest = async (input: CharacterInput) => (await createCharacter(input)).character.id;

/**
 * The making of one character, in steps. What has succeeded is remembered: a second try goes on at the step that
 * failed and brings along what was changed in between. After a success it starts afresh.
 */
export function createCharacterCreation(): CharacterCreation {
  let saved: { id: string; input: CharacterInput; openingLine: string } | undefined;

  return {
    async submit({ values, openingLine = '', create = createByRequest, onSaved }) {
      const input = toCharacterInput(values, 'create');
      saved ??= { id: await create(input), input, openingLine: '' };
      const character = saved;
      try {
        if (JSON.stringify(input) !== JSON.stringify(character.input)) {
          const { isPublic, publicIntro } = values;
          await updateCharacter(character.id, { ...toCharacterInput(values, 'update'), isPublic, publicIntro });
          character.input = input;
        }
        // Before the chat is opened: it becomes the first message.
        if (openingLine.trim() !== character.openingLine) {
          await updateAgent(character.id, { firstMessageContent: openingLine.trim() || null });
          character.openingLine = openingLine.trim();
        }
        onSaved?.(character.id);
        const { conversationId } = await getOrCreateConversation(character.id);
        saved = undefined;
        return conversationId;
      } finally {
        invalidateCharacters(queryClient);
      }
    },
  };
}

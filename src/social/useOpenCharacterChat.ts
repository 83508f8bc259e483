import { useMutation } from '@tanstack/react-query';
import { useOpenConversation } from '#conversations/useOpenConversation.ts';
import { getOrCreateConversation } from '#core/api/conversations.ts';
import { failureText } from '#shell/notices/failureText.ts';

interface CharacterChat {
  conversationId?: string | null;
  characterId?: string | null;
}

async function conversationIdOf({ conversationId, characterId }: CharacterChat): Promise<string> {
  if (conversationId) return conversationId;
  if (!characterId) throw new Error('Neither a conversation nor a character is known');
  return (await getOrCreateConversation(characterId)).conversationId;
}

/** `mutate` opens the chat with a character, and has it made first where there is none yet. */
export function useOpenCharacterChat() {
  const openConversation = useOpenConversation();
  return useMutation({
    mutationFn: async (chat: CharacterChat) => openConversation(await conversationIdOf(chat)),
    meta: { errorText: failureText },
  });
}

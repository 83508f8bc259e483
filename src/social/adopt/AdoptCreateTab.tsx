import { useState } from 'react';
import { CharacterCreateForm } from '#characters/form/CharacterCreateForm.tsx';
import { useOpenConversation } from '#conversations/useOpenConversation.ts';

export function AdoptCreateTab() {
  const openConversation = useOpenConversation();
  const [createdId, setCreatedId] = useState<string>();
  const openChat = async (characterId: string, conversationId = '') => {
    await openConversation(conversationId, { isNew: true });
    // The sheet stays open, and a form that is still filled in would invite a duplicate.
    setCreatedId(characterId);
  };
  // On a wide window the form leaves the right side to its floating submit card.
  return <CharacterCreateForm key={createdId} onSuccess={openChat} className="lg:ml-0 lg:max-w-xl" />;
}

import { useQueryClient } from '@tanstack/react-query';
import { characterDetailQueryOptions } from '#chat/characterQueries.ts';
import { useGivenHints } from './pageHints.ts';

/** Returns the handler for a message that is read aloud: it says once that the character has no voice yet. */
export function useVoiceNotice(characterId: string | undefined, onNotice: (message: string) => void): () => void {
  const client = useQueryClient();
  const givenHints = useGivenHints();
  const mention = async () => {
    if (!characterId || givenHints.has('missing-voice')) return;
    const { agent } = await client.fetchQuery({ ...characterDetailQueryOptions(characterId), staleTime: 30_000 });
    if (!agent || agent.voiceId || givenHints.has('missing-voice')) return;
    givenHints.add('missing-voice');
    onNotice('当前角色未个性化语音，需要在侧边栏角色编辑进行语音个性化设置');
  };
  return () => void mention().catch(() => {});
}

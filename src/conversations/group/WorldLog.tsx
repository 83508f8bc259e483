import type { ChatMessage } from '#core/messages/types.ts';

const TITLE = '世界日志';

/** What has happened in the world that the group lives in. */
export const findWorldLog = (messages: readonly ChatMessage[]): ChatMessage | undefined =>
  messages.find(({ role, content }) => role === 'system' && content.includes(TITLE));

/** Stands over the messages and does not scroll away with them. */
export const WorldLog = ({ message: { content } }: { message: ChatMessage }) => (
  <section
    data-testid="group-chat-world-log-section"
    className="bg-surface mx-3 mt-3 max-h-32 shrink-0 overflow-y-auto rounded-2xl border px-4 py-3 md:mx-auto md:w-full md:max-w-4xl"
  >
    <h2 className="text-muted text-2xs font-medium">{TITLE}</h2>
    <p className="text-2sm mt-1 whitespace-pre-wrap">{content.replace(/^世界日志：?/, '').trim()}</p>
  </section>
);

import type { ComponentProps } from 'react';
import { MessageBubble } from '#chat/bubble/MessageBubble.tsx';
import type { ChatMessage } from '#core/messages/types.ts';

const picture = (colour: string, caption: string): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="720" height="480"><rect width="720" height="480" fill="${colour}"/><text x="360" y="252" font-family="sans-serif" font-size="40" text-anchor="middle">${caption}</text></svg>`,
  )}`;

const message = (name: string, minute: number, rest: Partial<ChatMessage>): ChatMessage => ({
  id: `${name}-harness`,
  role: 'agent',
  content: '',
  contentType: 'text',
  timestamp: `2026-04-12T10:0${minute}:00.000Z`,
  ...rest,
});

const bubbles: ComponentProps<typeof MessageBubble>[] = [
  {
    message: message('agent-offline-action', 0, { content: '*（把外套扔到沙发上）*刚下班，累死了' }),
    agentName: '线下角色',
    offlineActionTestId: 'chat-msg-offline-action-agent-offline-action-harness',
  },
  {
    message: message('agent-light-novel', 2, {
      content: '雨停的时候，街灯刚好亮起来。\n\n“你还是来了。”\n\n（她把伞收起，靠在门边）',
    }),
    agentName: '轻小说角色',
    agentTextVariant: 'light_novel',
  },
  {
    message: message('agent-image', 5, { contentType: 'image', content: picture('#e0b08a', 'image harness') }),
    agentName: '图片角色',
  },
  {
    message: message('user-image', 6, {
      role: 'user',
      contentType: 'image',
      content: picture('#8ab4e0', 'user image'),
    }),
  },
  {
    message: message('user-multipart', 7, {
      role: 'user',
      parts: [
        { type: 'text', text: '你看' },
        { type: 'image', url: picture('#e8d27a', 'multipart image'), imageWidth: 720, imageHeight: 480 },
      ],
    }),
  },
];

/** One bubble of each kind, for browser tests. */
export const ChatBubbleHarnessPage = () => (
  <main data-testid="chat-bubble-harness-page" className="page-ambient min-h-dvh p-6">
    <h1 className="text-lg">Chat Bubble Harness</h1>
    <div className="mt-6 grid gap-4">
      {bubbles.map((bubble) => (
        <section key={bubble.message.id} className="rounded-2xl border p-4">
          <MessageBubble
            {...bubble}
            showAvatar={false}
            data-testid={`chat-msg-${bubble.message.role === 'user' ? '' : 'char-'}${bubble.message.id}`}
          />
        </section>
      ))}
    </div>
  </main>
);

import { useState } from 'react';
import { ChatComposer } from '#chat/composer/ChatComposer.tsx';
import { useSendMessage } from '#chat/send/useChatMessages.ts';

interface ChatDockProps {
  conversationId: string;
  name: string;
  onMessageSubmitted: () => void;
  onSendError: (error: unknown) => void;
}

/** Plain text only, until the whole dock is there. */
export function ChatDock({ conversationId, name, onMessageSubmitted, onSendError }: ChatDockProps) {
  const [value, setValue] = useState('');
  const { sendMessage } = useSendMessage(conversationId);
  const submit = () => {
    setValue('');
    onMessageSubmitted();
    sendMessage(value.trim()).catch(onSendError);
  };
  return (
    <ChatComposer
      value={value}
      onValueChange={setValue}
      onSubmit={submit}
      placeholder={`发送给 ${name}`}
      testIdPrefix="chat"
      allowMultiline
    />
  );
}

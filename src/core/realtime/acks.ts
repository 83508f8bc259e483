import type { SocketMessage } from './frames.ts';

const ACK_BATCH_DELAY_MS = 100;

interface AckSocket {
  send: (message: SocketMessage) => void;
}

let pendingIds: string[] = [];
let flushTimer: ReturnType<typeof setTimeout> | undefined;
let ackSocket: AckSocket | null = null;

export function setMessageAckSocket(socket: AckSocket): void {
  ackSocket = socket;
}

/** Tells the service that a message has arrived; ids that come close together go out as one frame. */
export function queueMessageAck(messageId: string): void {
  pendingIds.push(messageId);
  flushTimer ??= setTimeout(flushMessageAcks, ACK_BATCH_DELAY_MS);
}

function flushMessageAcks(): void {
  flushTimer = undefined;
  if (!ackSocket) return;
  const ackIds = pendingIds;
  pendingIds = [];
  ackSocket.send({ type: 'MESSAGE_ACK', ackIds });
}

import * as v from 'valibot';
import { conversations, memberOf, visibleMessages } from '../../records/conversations.ts';
import { files, fileUrl, storeFile, type StoredFile } from '../../records/files.ts';
import { carriesFile } from '../../records/messages.ts';
import type { User } from '../../records/users.ts';
import { readForm } from '../../server/input.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';

const UploadFields = v.partial(
  v.object({ visibility: v.string(), groupKey: v.string(), groupKind: v.string(), variant: v.string() }),
);

/** A private file is for its owner and for those who can read a message that carries it. */
export const mayRead = (user: User, file: StoredFile): boolean =>
  !file.isPrivate ||
  file.ownerId === user.id ||
  conversations.all().some((conversation) => {
    const member = memberOf(conversation, user.id);
    return member && visibleMessages(conversation, member).some((message) => carriesFile(message, file.id));
  });

export const fileRoutes = userRoutes({
  'POST /files': async ({ user, request }) => {
    const { uploads, readFields } = await readForm(request);
    const { visibility, ...details } = readFields(UploadFields);
    const file = await storeFile(user.id, uploads[0], { ...details, isPrivate: visibility === 'private' });
    return { ...file, url: fileUrl(file) };
  },

  'GET /files/:id/access': ({ user, params }) => {
    const file = files.need(params.id);
    if (!mayRead(user, file)) return refuse(403, 'FORBIDDEN', 'This file belongs to somebody else.');
    return { id: file.id, url: fileUrl(file), mimeType: file.mimeType };
  },
});

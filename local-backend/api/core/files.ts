import { conversations, memberOf } from '../../records/conversations.ts';
import { files, fileUrl, storeFile, type StoredFile } from '../../records/files.ts';
import { messages } from '../../records/messages.ts';
import type { User } from '../../records/users.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';

const MAX_BYTES = 50 * 1024 * 1024;

/** The fields and files of a multipart form. */
export async function readForm(
  request: Request,
): Promise<{ uploads: File[]; field: (name: string) => string | undefined }> {
  if (Number(request.headers.get('Content-Length')) > MAX_BYTES) return refuse(413, 'FILE_TOO_LARGE', '文件太大了');
  const form = await request.formData();
  const uploads = [...form.values()].filter((value) => value instanceof File);
  if (!uploads.length) return refuse(400, 'FILE_MISSING', 'No file was sent.');
  const field = (name: string) => {
    const value = form.get(name);
    return typeof value === 'string' && value ? value : undefined;
  };
  return { uploads, field };
}

/** A private file is for its owner and for those who got it in a message. */
export const mayRead = (user: User, file: StoredFile): boolean =>
  !file.isPrivate ||
  file.ownerId === user.id ||
  conversations
    .all()
    .filter((conversation) => memberOf(conversation, user.id))
    .some(({ id }) =>
      messages.of(id).some(({ fileId, parts }) => fileId === file.id || parts?.some((part) => part.fileId === file.id)),
    );

export const fileRoutes = userRoutes({
  'POST /files': async ({ user, request }) => {
    const { uploads, field } = await readForm(request);
    const details = ['groupKey', 'groupKind', 'variant'].map((name) => [name, field(name)]);
    const file = await storeFile(user.id, uploads[0] ?? new File([], ''), {
      ...(Object.fromEntries(details) as Partial<StoredFile>),
      isPrivate: field('visibility') === 'private',
    });
    return { ...file, url: fileUrl(file) };
  },

  'GET /files/:id/access': ({ user, params }) => {
    const file = files.need(params.id);
    if (!mayRead(user, file)) return refuse(403, 'FORBIDDEN', 'This file belongs to somebody else.');
    return { id: file.id, url: fileUrl(file), mimeType: file.mimeType };
  },
});

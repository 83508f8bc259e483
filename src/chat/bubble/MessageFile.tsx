import { useMutation } from '@tanstack/react-query';
import { FileText } from 'lucide-react';
import { downloadFile } from '#core/http/downloadFile.ts';
import { getFileAccessUrl } from '#core/http/files.ts';
import { safeFileName } from '#core/platform/saveFile.ts';
import { mutationOptions } from '#core/query/mutations.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Spinner } from '#shell/ui/Spinner.tsx';

interface StoredFile {
  fileId: string;
  name: string;
}

const saveFileMutation = mutationOptions({
  mutationFn: async ({ fileId, name }: StoredFile) => {
    const { url } = await getFileAccessUrl(fileId);
    await downloadFile(url, () => safeFileName(name, '_', 'file'));
  },
  meta: { errorText: '文件不可用' },
});

/** The name of a file that was sent; a click saves the file. */
export function MessageFile({ fileId, name: ownName }: StoredFile) {
  const { chat } = useI18n();
  const name = ownName || chat.file;
  const { mutate, isPending } = useMutation(saveFileMutation);
  return (
    <button
      type="button"
      disabled={isPending}
      onClick={() => mutate({ fileId, name })}
      className="flex items-center gap-1.5 text-left underline underline-offset-2"
    >
      {isPending ? <Spinner className="shrink-0" /> : <FileText aria-hidden="true" className="size-4 shrink-0" />}
      {name}
    </button>
  );
}

import type { ComponentProps } from 'react';

interface FileInputProps extends Omit<ComponentProps<'input'>, 'type' | 'onChange'> {
  onFiles: (files: File[]) => unknown;
}

/** A chooser of files without a face of its own: a click on its element opens it. */
export const FileInput = ({ onFiles, ...props }: FileInputProps) => (
  <input
    type="file"
    hidden
    {...props}
    onChange={({ target }) => {
      const files = [...(target.files ?? [])];
      // Otherwise choosing the same file again would change nothing.
      target.value = '';
      if (files.length > 0) onFiles(files);
    }}
  />
);

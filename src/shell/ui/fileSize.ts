const units = ['B', 'KB', 'MB', 'GB', 'TB'];

/** 1023 B, 1.5 KB, 10.0 MB */
export function formatFileSize(bytes = 0): string {
  const power = bytes >= 1 ? Math.min(Math.floor(Math.log2(bytes) / 10), units.length - 1) : 0;
  return `${(bytes / 1024 ** power).toFixed(power ? 1 : 0)} ${units[power]}`;
}

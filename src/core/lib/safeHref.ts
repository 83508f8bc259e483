/** An address from somebody else, if it is safe in a link or an image: http, https, or one of our own origin. */
export function safeHref(address: unknown): string | undefined {
  const text = typeof address === 'string' ? address.trim() : '';
  if (!text) return undefined;
  try {
    const { protocol, host } = new URL(text, location.href);
    // Not by `origin`: in a native shell ours is "null", and so is that of "javascript:".
    const isOwn = protocol === location.protocol && host === location.host;
    return isOwn || protocol === 'http:' || protocol === 'https:' ? text : undefined;
  } catch {
    return undefined;
  }
}

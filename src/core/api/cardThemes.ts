import { api } from '#core/http/request.ts';
import { fieldsOf, nonEmptyText, isRecord, type Loose, readList, text } from '#core/lib/read.ts';
import { shape } from '#core/lib/shape.ts';

export const readCardColors = shape({
  bg: text,
  glow1: text,
  glow2: text,
  accent: text,
  accentStr: text,
  accentDim: text,
  accentBorder: text,
  stripeGrad: text,
  qrFg: text,
});

function readTheme(raw: Loose) {
  const id = nonEmptyText(raw.id);
  if (!id || !isRecord(raw.colors)) return undefined;
  return { id, label: text(raw.label), swatchColor: text(raw.swatchColor), colors: readCardColors(raw.colors) };
}

/** `themes` is undefined without a list in the answer; an empty list means that there are none. */
export async function getIdentityCardThemes() {
  const { themes } = fieldsOf(await api.get('/v1/identity-card-themes'));
  return { themes: Array.isArray(themes) ? readList(themes, readTheme) : undefined };
}

import { api } from '#core/http/request.ts';
import { fieldsOf, isRecord, type Loose, text } from '#core/lib/read.ts';
import { listOf, shape } from '#core/lib/shape.ts';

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

function readTheme({ id, label, swatchColor, colors }: Loose) {
  if (!isRecord(colors)) return undefined;
  return { id: text(id), label: text(label), swatchColor: text(swatchColor), colors: readCardColors(colors) };
}

/** `themes` is undefined without a list in the answer; an empty list means that there are none. */
export async function getIdentityCardThemes() {
  const { themes } = fieldsOf(await api.get('/v1/identity-card-themes'));
  return { themes: Array.isArray(themes) ? listOf(readTheme)(themes) : undefined };
}

import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type { AdminCardTheme } from '#core/api/admin/cardThemes.ts';
import { cardThemes, sortedCardThemes } from '../../../records/cardThemes.ts';
import { deleteRecord, NewOrder, reorderRecords } from '../../../server/crud.ts';
import { staffRoutes } from '../../../server/router.ts';
import { nonEmptyText, integer } from '../../../server/schemas.ts';

const colorNames = [
  'bg',
  'glow1',
  'glow2',
  'accent',
  'accentStr',
  'accentDim',
  'accentBorder',
  'stripeGrad',
  'qrFg',
] as const;

const Fields = v.object({
  slug: nonEmptyText('请填写 Slug'),
  label: nonEmptyText('请填写显示名称'),
  swatchColor: v.string(),
  colors: v.object(v.entriesFromList(colorNames, v.string())),
  isActive: v.boolean(),
  sortOrder: integer,
});

export const cardThemeAdminRoutes = staffRoutes({
  'GET /v1/admin/identity-card-themes': (): { themes: AdminCardTheme[] } => ({ themes: sortedCardThemes() }),
  'POST /v1/admin/identity-card-themes': ({ readBody }): AdminCardTheme =>
    cardThemes.put({ ...readBody(Fields), id: randomUUID() }),
  'PATCH /v1/admin/identity-card-themes/:id': ({ params, readBody }): AdminCardTheme =>
    cardThemes.patch(params.id, readBody(v.partial(Fields))),
  'DELETE /v1/admin/identity-card-themes/:id': ({ params }) => deleteRecord(cardThemes, params.id),
  'PATCH /v1/admin/identity-card-themes/reorder': ({ readBody }) => reorderRecords(cardThemes, readBody(NewOrder)),
});

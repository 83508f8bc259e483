import { fieldsOf, nonEmptyText, number, text, texts } from '#core/lib/read.ts';
import { numberOrZero, flag, listOf, shape } from '#core/lib/shape.ts';

export const readAdminTool = shape({
  name: text,
  source: text,
  category: text,
  summary: text,
  description: text,
  whenToUse: text,
  whenNotToUse: text,
  priority: numberOrZero,
  enabled: flag,
  inputSchema: fieldsOf,
});
export type AdminToolRecord = ReturnType<typeof readAdminTool>;

export const readAdminToolList = shape({
  items: listOf(readAdminTool),
  summary: shape({ total: numberOrZero, enabled: numberOrZero, categories: texts }),
});
export type AdminToolList = ReturnType<typeof readAdminToolList>;

export const readToolInjectionPolicy = shape({
  directInjectionMax: (value) => number(value, 12),
  hybridInjectionMax: (value) => number(value, 25),
  hybridDirectToolLimit: (value) => number(value, 10),
  layeredDirectToolLimit: (value) => number(value, 4),
  updatedAt: nonEmptyText,
});
export type ToolInjectionPolicy = ReturnType<typeof readToolInjectionPolicy>;

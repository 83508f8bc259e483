import { api, longTimeout } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { fieldsOf, type Loose, nonEmptyText, text } from '#core/lib/read.ts';
import { flag, listOf, shape } from '#core/lib/shape.ts';

export interface ProviderAccess {
  providerId: string;
  baseUrl?: string;
  apiKey: string;
}

export interface NewApiConfig extends Required<ProviderAccess> {
  modelName: string;
}

const readConfigFields = shape({
  id: text,
  providerId: text,
  providerName: text,
  /** "llm" or "search". */
  configType: text,
  modelName: text,
  baseUrl: text,
  isActive: flag,
});
/** A provider of the user's own, without its key. */
export type UserApiConfig = ReturnType<typeof readConfigFields>;

const readConfig = (raw: Loose) => ({
  ...readConfigFields(raw),
  providerName: text(raw.providerName, text(raw.providerId)),
});

const readPackageFields = shape({
  id: text,
  slug: text,
  name: text,
  description: nonEmptyText,
  isDefault: flag,
  vipRequired: flag,
  /** The user may not pick it. */
  locked: flag,
  priceLabel: nonEmptyText,
  /** The model for each scene. */
  items: listOf(shape({ executionTargetKey: text, providerName: text, modelName: text })),
});
export type ModelPackage = ReturnType<typeof readPackageFields>;

const readPackage = (raw: Loose) => ({ ...readPackageFields(raw), slug: text(raw.slug, text(raw.id)) });

const readTargetFields = shape({
  key: text,
  label: text,
  description: text,
  agentKey: text,
  selectedPackageId: nonEmptyText,
});
/** A scene in which characters call a model. */
export type ExecutionTarget = ReturnType<typeof readTargetFields>;

const readTarget = (raw: Loose) => ({ ...readTargetFields(raw), label: text(raw.label, text(raw.key)) });

const readCatalog = shape({ packages: listOf(readPackage), targets: listOf(readTarget, 'key') });
export type ModelPackageCatalog = ReturnType<typeof readCatalog>;

const readConfigs = shape({ configs: listOf(readConfig) });

export const fetchApiConfigs = async () => readConfigs(await api.get('/api-config'));
export const fetchModelPackages = async () => readCatalog(await api.get('/api-config/model-packages'));

export const selectModelPackage = (targetKey: string, packageId: string) =>
  api.put<void>(apiPath`/api-config/model-package-selections/${targetKey}`, { packageId });

/** Returns nothing, since a service may repeat the key in its answer. */
export async function createApiConfig(body: NewApiConfig): Promise<void> {
  await api.post('/api-config', body);
}

export const deleteApiConfig = (id: string) => api.delete<void>(apiPath`/api-config/${id}`);
export const testApiConfig = async (body: ProviderAccess) => ({
  success: fieldsOf(await api.post('/api-config/test', body, longTimeout)).success === true,
});

export const splitApiConfigsByType = (configs: readonly UserApiConfig[]) => ({
  llm: configs.filter(({ configType }) => configType === 'llm'),
  search: configs.filter(({ configType }) => configType === 'search'),
});

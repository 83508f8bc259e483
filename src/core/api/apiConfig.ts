import { api, longTimeout } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { fieldsOf, nonEmptyText, readList, type Reader, text } from '#core/lib/read.ts';

/** A provider of the user's own, without its key. */
export interface UserApiConfig {
  id: string;
  providerId: string;
  providerName: string;
  /** "llm" or "search". */
  configType: string;
  modelName: string;
  baseUrl: string;
  isActive: boolean;
}

export interface ProviderAccess {
  providerId: string;
  baseUrl?: string;
  apiKey: string;
}

export interface NewApiConfig extends Required<ProviderAccess> {
  modelName: string;
}

/** The model that a package uses for one scene. */
export interface ModelPackageItem {
  executionTargetKey: string;
  providerName: string;
  modelName: string;
}

export interface ModelPackage {
  id: string;
  slug: string;
  name: string;
  description: string | null;
  isDefault: boolean;
  vipRequired: boolean;
  /** The user may not pick it. */
  locked: boolean;
  priceLabel: string | null;
  items: ModelPackageItem[];
}

/** A scene in which characters call a model. */
export interface ExecutionTarget {
  key: string;
  label: string;
  description: string;
  agentKey: string;
  selectedPackageId: string | null;
}

export interface ModelPackageCatalog {
  packages: ModelPackage[];
  targets: ExecutionTarget[];
}

const readConfig: Reader<UserApiConfig> = (raw) => {
  const id = nonEmptyText(raw.id);
  if (!id) return undefined;
  return {
    id,
    providerId: text(raw.providerId),
    providerName: text(raw.providerName, text(raw.providerId)),
    configType: text(raw.configType),
    modelName: text(raw.modelName),
    baseUrl: text(raw.baseUrl),
    isActive: raw.isActive === true,
  };
};

const readItem: Reader<ModelPackageItem> = (raw) => ({
  executionTargetKey: text(raw.executionTargetKey),
  providerName: text(raw.providerName),
  modelName: text(raw.modelName),
});

const readPackage: Reader<ModelPackage> = (raw) => {
  const id = nonEmptyText(raw.id);
  if (!id) return undefined;
  return {
    id,
    slug: text(raw.slug, id),
    name: text(raw.name),
    description: nonEmptyText(raw.description),
    isDefault: raw.isDefault === true,
    vipRequired: raw.vipRequired === true,
    locked: raw.locked === true,
    priceLabel: nonEmptyText(raw.priceLabel),
    items: readList(raw.items, readItem),
  };
};

const readTarget: Reader<ExecutionTarget> = (raw) => {
  const key = nonEmptyText(raw.key);
  if (!key) return undefined;
  return {
    key,
    label: text(raw.label, key),
    description: text(raw.description),
    agentKey: text(raw.agentKey),
    selectedPackageId: nonEmptyText(raw.selectedPackageId),
  };
};

export async function fetchApiConfigs(): Promise<{ configs: UserApiConfig[] }> {
  const { configs } = fieldsOf(await api.get('/api-config'));
  return { configs: readList(configs, readConfig) };
}

export async function fetchModelPackages(): Promise<ModelPackageCatalog> {
  const { packages, targets } = fieldsOf(await api.get('/api-config/model-packages'));
  return { packages: readList(packages, readPackage), targets: readList(targets, readTarget) };
}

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

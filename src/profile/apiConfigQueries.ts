import { queryOptions } from '@tanstack/react-query';
import { getUserApiConfigs } from '#core/api/settings.ts';
import { api } from '#core/http/request.ts';
import { apiConfigQueryKeys } from '#core/query/keys.ts';

/** The user's own model providers. */
export const apiConfigsQuery = queryOptions({
  queryKey: apiConfigQueryKeys.configs(),
  queryFn: () => getUserApiConfigs(),
  staleTime: 30_000,
});

export interface ModelPackage {
  id: string;
  slug: string;
  name: string;
  description?: string;
  isDefault: boolean;
  vipRequired: boolean;
  /** The user may not pick it. */
  locked: boolean;
  priceLabel?: string;
  /** The model that the package uses for each scene. */
  items: { executionTargetKey: string; providerName: string; modelName: string }[];
}

/** A scene in which characters call a model. */
export interface ExecutionTarget {
  key: string;
  label: string;
  description: string;
  agentKey: string;
  selectedPackageId?: string | null;
}

const fetchModelPackages = () =>
  api.get<{ packages: ModelPackage[]; targets: ExecutionTarget[] }>('/api-config/model-packages');

export const modelPackagesQuery = queryOptions({
  queryKey: apiConfigQueryKeys.packages(),
  queryFn: fetchModelPackages,
  staleTime: 30_000,
});

import type { Modalities, ModelOption, ProviderModel } from '#core/api/admin/modelProviders.ts';

export interface ModalityFilter {
  /** One modality; "all" or nothing lets every model pass. */
  inputModality: string;
  outputModality: string;
}

export interface CatalogFilter extends ModalityFilter {
  search: string;
  source: string;
  status: 'all' | 'enabled' | 'disabled';
}

/** What a scene needs of its model. */
export interface RoutingScope {
  requiredCapabilities: readonly string[];
  scopeInputModalities: readonly string[];
  scopeOutputModalities: readonly string[];
}

export interface RoutingFilter extends ModalityFilter, RoutingScope {
  search: string;
}

function matchesSearch(fields: readonly string[], search: string): boolean {
  const needle = search.trim().toLowerCase();
  return fields.some((field) => field.toLowerCase().includes(needle));
}

const hasModality = (offered: readonly string[], wanted: string) =>
  !wanted || wanted === 'all' || offered.includes(wanted);

const hasAll = (offered: readonly string[], wanted: readonly string[]) =>
  wanted.every((value) => offered.includes(value));

const matchesModalities = (model: Modalities, filter: ModalityFilter) =>
  hasModality(model.inputModalities, filter.inputModality) &&
  hasModality(model.outputModalities, filter.outputModality);

export const filterCatalogModels = (entries: readonly ProviderModel[], filter: CatalogFilter): ProviderModel[] =>
  entries.filter(
    ({ modelName, modelId, source, enabled, commercials: { metadata } }) =>
      matchesSearch([modelName, modelId, metadata.displayName ?? '', ...metadata.taskTypes], filter.search) &&
      (filter.source === 'all' || filter.source === source) &&
      (filter.status === 'all' || enabled === (filter.status === 'enabled')) &&
      matchesModalities(metadata, filter),
  );

export const filterRoutingModelInstances = (instances: readonly ModelOption[], filter: RoutingFilter): ModelOption[] =>
  instances.filter((model) => {
    const fields = [model.name, model.id, model.provider, ...model.capabilityKeys, ...model.recommendedTaskTypes];
    return (
      matchesSearch(fields, filter.search) &&
      hasAll([...model.capabilityKeys, ...model.supportedActions], filter.requiredCapabilities) &&
      hasAll(model.inputModalities, filter.scopeInputModalities) &&
      hasAll(model.outputModalities, filter.scopeOutputModalities) &&
      matchesModalities(model, filter)
    );
  });

const distinctSorted = (words: string[]) => [...new Set(words)].toSorted();

export const collectInstanceModalities = (instances: readonly Modalities[]): Modalities => ({
  inputModalities: distinctSorted(instances.flatMap((model) => model.inputModalities)),
  outputModalities: distinctSorted(instances.flatMap((model) => model.outputModalities)),
});

export const collectCatalogModalities = (entries: readonly ProviderModel[]): Modalities =>
  collectInstanceModalities(entries.map((model) => model.commercials.metadata));

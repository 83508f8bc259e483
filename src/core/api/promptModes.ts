import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import {
  fieldsOf,
  filledText,
  type Loose,
  number,
  numberOrNull,
  readList,
  readRequired,
  text,
} from '#core/lib/read.ts';

/** A piece of prompt that can be installed on a character, as far as the user's side reads it. */
export interface PromptMode {
  id: string;
  name: string;
  category: string;
  description: string;
  estimatedTokens: number;
}

export interface PromptModePage {
  modes: PromptMode[];
  nextOffset: number | null;
}

export interface PromptModeInput extends Pick<PromptMode, 'name' | 'category' | 'description'> {
  content: string;
}

/** A mode that is installed on a character. */
export interface PromptModeBinding {
  bindingId: string;
  promptModeId: string;
  modeName: string;
  modeCategory: string;
  estimatedTokens: number;
  /** "replace"; anything else appends. */
  overrideMode: string;
  enabled: boolean;
}

function readMode(raw: Loose): PromptMode | undefined {
  const id = filledText(raw.id);
  if (!id) return undefined;
  return {
    id,
    name: text(raw.name),
    category: text(raw.category),
    description: text(raw.description),
    estimatedTokens: number(raw.estimatedTokens, 0),
  };
}

function readBinding(raw: Loose): PromptModeBinding | undefined {
  const bindingId = filledText(raw.bindingId);
  if (!bindingId) return undefined;
  return {
    bindingId,
    promptModeId: text(raw.promptModeId),
    modeName: text(raw.modeName),
    modeCategory: text(raw.modeCategory),
    estimatedTokens: number(raw.estimatedTokens, 0),
    overrideMode: text(raw.overrideMode),
    enabled: raw.enabled === true,
  };
}

export async function fetchPromptModes(query: { offset: number; limit: number }): Promise<PromptModePage> {
  const { modes, nextOffset } = fieldsOf(await api.get('/v1/prompt-modes', query));
  return { modes: readList(modes, readMode), nextOffset: numberOrNull(nextOffset) };
}

export const createPromptMode = async (fields: PromptModeInput): Promise<PromptMode> =>
  readRequired(fieldsOf(await api.post('/v1/prompt-modes', fields)).mode, readMode);

export const fetchAgentPromptModeBindings = async (agentId: string): Promise<PromptModeBinding[]> =>
  readList(fieldsOf(await api.get(apiPath`/v1/agents/${agentId}/prompt-modes`)).bindings, readBinding);

export const installPromptMode = (agentId: string, body: { promptModeId: string }) =>
  api.post<void>(apiPath`/v1/agents/${agentId}/prompt-modes`, body);

export const updatePromptModeBinding = (agentId: string, bindingId: string, body: { enabled: boolean }) =>
  api.patch<void>(apiPath`/v1/agents/${agentId}/prompt-modes/${bindingId}`, body);

export const removePromptModeBinding = (agentId: string, bindingId: string) =>
  api.delete<void>(apiPath`/v1/agents/${agentId}/prompt-modes/${bindingId}`);

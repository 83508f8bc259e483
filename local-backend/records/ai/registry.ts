import type { Text } from '../../server/context.ts';
import { collection } from '../../server/store.ts';

// The ids in this file are what the console calls keys: "chat", "conversation", "chat.private".

interface Modalities {
  inputModalities: readonly string[];
  outputModalities: readonly string[];
}

/** A kind of work for a model. */
export interface TaskType extends Modalities {
  id: string;
  label: string;
  description: string;
  requiredCapabilityKeys: readonly string[];
  preferredModelTiers: readonly string[];
}

/** A part of the service that calls models. */
export interface RegistryAgent {
  id: string;
  displayName: string;
  description: string;
  recommendedTaskType: string;
  visibleInAdmin: boolean;
}

/** One place where an agent calls a model; also known as an execution target. */
export interface Scene extends Modalities {
  id: string;
  /** For staff; `label` is for users. */
  name: string;
  label: Text;
  description: Text;
  agentKey: string;
  taskType: string;
  configurableInUserSettings: boolean;
}

export const taskTypes = collection<TaskType>('task-types');
export const registryAgents = collection<RegistryAgent>('registry-agents');
export const scenes = collection<Scene>('scenes');

/** A model, and how it is to think. */
export interface ModelChoice {
  modelRef: string;
  reasoningMode: 'default' | 'on' | 'off';
  reasoningEffort: 'low' | 'medium' | 'high' | null;
}

import { isRecord } from '#core/lib/read.ts';
import { paths } from '#shell/navigation/paths.ts';

/** What the history state says of the way on which a user came to create a character. */
const flowOf = (state: unknown): unknown => (isRecord(state) ? state.createCharacterFlow : undefined);

/** Whether the salon was opened as the first step of creating a character. */
export const isSalonEntryFlow = (state: unknown): boolean => flowOf(state) === 'xiaoli-entry';

/** Whether the template market was opened to start a character from a template. */
export const isTemplateEntryFlow = (state: unknown): boolean => flowOf(state) === 'template-entry';

/** @reserved */
export const isCreateCharacterFlowState = (state: unknown): boolean =>
  isSalonEntryFlow(state) || isTemplateEntryFlow(state);

export const WORKSPACE_MODES = ['quick', 'image', 'layout', 'voice', 'story', 'advanced'] as const;
export type WorkspaceMode = (typeof WORKSPACE_MODES)[number];

export const isWorkspaceMode = (value: unknown): value is WorkspaceMode =>
  WORKSPACE_MODES.some((mode) => mode === value);

/** @reserved */
export const templateEntryRoute = () => ({ to: paths.templates, state: { createCharacterFlow: 'template-entry' } });
export const workspaceRoute = (mode: WorkspaceMode) => ({ to: paths.createWorkspaceMode(mode) });
export const quickCreateRoute = () => workspaceRoute('quick');
export const quickCreateRouteTarget = () => quickCreateRoute().to;

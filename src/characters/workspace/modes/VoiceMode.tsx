import { Button } from '#shell/ui/Button.tsx';
import { VoicePicker } from '../../voices/VoicePicker.tsx';
import { workspaceIntroFor } from '../hints.ts';
import { useWorkspace, useWorkspaceValue } from '../workspaceContext.ts';

export function VoiceMode() {
  const { visit, update, openWorkspaceMode } = useWorkspace();
  const { headline, hints } = workspaceIntroFor(visit.openedWith.templateId, 'voice');
  return (
    <>
      {headline && (
        <div data-testid="create-character-workspace-detail-intro" className="bg-accent-soft rounded-2xl p-4">
          <p className="text-md mb-1 font-medium">{headline}</p>
          {hints.map((hint) => (
            <p key={hint} className="text-2sm text-muted">
              · {hint}
            </p>
          ))}
        </div>
      )}
      <VoicePicker
        characterName={useWorkspaceValue((state) => state.name)}
        selectedVoiceIds={useWorkspaceValue((state) => state.selectedVoiceIds)}
        onSelectedVoiceIdsChange={(change) => update((state) => ({ selectedVoiceIds: change(state.selectedVoiceIds) }))}
        voiceMixWeights={useWorkspaceValue((state) => state.voiceMixWeights)}
        onVoiceMixWeightsChange={(change) => update((state) => ({ voiceMixWeights: change(state.voiceMixWeights) }))}
        onBackToSettings={() => openWorkspaceMode('quick')}
      />
    </>
  );
}

export function FinishVoiceButton() {
  const { openWorkspaceMode } = useWorkspace();
  const hasVoice = useWorkspaceValue((state) => state.selectedVoiceIds.length > 0);
  return (
    <Button
      data-testid="voice-settings-finish"
      disabled={!hasVoice}
      onClick={() => openWorkspaceMode('quick')}
      className="ml-auto flex w-full text-base md:w-48"
    >
      完成
    </Button>
  );
}

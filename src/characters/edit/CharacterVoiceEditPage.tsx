import { useMutation } from '@tanstack/react-query';
import { useParams } from 'react-router';
import type { AgentEditContext } from '#core/api/agents.ts';
import { messageOf } from '#core/lib/messageOf.ts';
import { EditConflict } from '#shell/forms/mergeEdits.ts';
import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';
import { paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { Button } from '#shell/ui/Button.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import { VoicePicker } from '../voices/VoicePicker.tsx';
import type { VoiceMixWeights } from '../voices/voicePreview.ts';
import type { LoadedEditContext } from './EditContextGate.tsx';
import { personalizeMutation } from './editContextQueries.ts';
import { HolderPage } from './HolderPage.tsx';
import { effectivePersonalization } from './personalization.ts';

interface VoiceChoice {
  voiceIds: string[];
  weights: VoiceMixWeights;
}

const initialVoiceWeights = (voiceIds: readonly string[]): VoiceMixWeights =>
  Object.fromEntries(voiceIds.map((id) => [id, 100]));

function storedChoice(context: AgentEditContext): VoiceChoice {
  const { voiceId } = effectivePersonalization(context);
  const voiceIds = voiceId ? [voiceId] : [];
  return { voiceIds, weights: initialVoiceWeights(voiceIds) };
}

/** A holder's own voice for somebody else's character. */
export function CharacterVoiceEditPage() {
  const { id = '' } = useParams();
  const navigation = useStackNavigation();
  const goBack = () => navigation.back({ fallbackPath: paths.editCharacter(id) });
  return (
    <HolderPage
      characterId={id}
      title="声音"
      testIdPrefix="agent-voice-edit"
      creatorPath={paths.editWorkspaceMode(id, 'voice')}
      onBack={goBack}
    >
      {(context) => <VoiceForm characterId={id} context={context} onSaved={goBack} />}
    </HolderPage>
  );
}

interface VoiceFormProps {
  characterId: string;
  context: LoadedEditContext;
  onSaved: () => void;
}

function VoiceForm({ characterId, context, onSaved }: VoiceFormProps) {
  const draft = useRecordDraft(storedChoice(context), { storageKey: `voice ${characterId}`, discardOnClose: true });
  const save = useMutation(personalizeMutation(characterId));
  const { voiceIds, weights } = draft.values;
  return (
    <div data-testid="agent-voice-edit-page" className="flex flex-col gap-6">
      <VoicePicker
        selectedVoiceIds={voiceIds}
        onSelectedVoiceIdsChange={(change) => draft.update((values) => ({ voiceIds: change(values.voiceIds) }))}
        voiceMixWeights={weights}
        onVoiceMixWeightsChange={(change) => draft.update((values) => ({ weights: change(values.weights) }))}
        characterName={context.agent.displayName ?? ''}
        className="[--bar-height:5rem]"
      />
      <div className="bg-page sticky bottom-0 z-10 -mb-6 flex flex-col gap-3 pt-3 pb-6">
        {save.error && !(save.error instanceof EditConflict) && (
          <FormError data-testid="agent-voice-save-error">{messageOf(save.error, '保存失败')}</FormError>
        )}
        <Button
          data-testid="agent-voice-btn-save"
          disabled={save.isPending || !draft.changes.voiceIds}
          onClick={() =>
            save.mutate((latest) => ({ voiceId: draft.mergeInto(storedChoice(latest)).voiceIds[0] ?? null }), {
              onSuccess: onSaved,
            })
          }
        >
          {save.isPending ? '保存中…' : '保存'}
        </Button>
      </div>
    </div>
  );
}

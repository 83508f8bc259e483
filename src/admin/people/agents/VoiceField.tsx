import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminField } from '#admin/frame/widgets/AdminField.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { PreviewIcon } from '#characters/voices/PreviewIcon.tsx';
import { voiceCatalogueQuery } from '#characters/voices/voiceQueries.ts';
import { playAlone } from '#chat/voice/sound.ts';
import { useSynthesizeVoice } from './agentQueries.ts';

const GENDER_MARKS = { female: '女', male: '男', neutral: '中' };
const PREVIEW_TEXT = '你好，这是我的声音试听。';

interface VoiceFieldProps {
  voiceId: string | null;
  onChange: (voiceId: string | null) => void;
  className?: string;
}

export function VoiceField({ voiceId, onChange, className }: VoiceFieldProps) {
  const catalogue = useQuery({ ...voiceCatalogueQuery, refetchOnMount: 'always' });
  const voices = catalogue.data?.voices ?? [];
  const chosen = voices.find((voice) => voice.voiceId === voiceId);
  const options = [
    { value: '', label: '无语音' },
    ...voices.map((voice) => ({ value: voice.voiceId, label: `${voice.label} (${GENDER_MARKS[voice.gender]})` })),
  ];
  return (
    <AdminField
      isGroup
      label="语音"
      hint={chosen && [chosen.category, chosen.tags.join(', ')].filter(Boolean).join(' · ')}
      className={className}
    >
      <div className="flex gap-2">
        <AdminSelect
          aria-label="语音"
          placeholder="选择语音"
          value={voiceId ?? ''}
          options={options}
          optionsQuery={catalogue}
          onValueChange={(id) => onChange(id || null)}
          className="min-w-0 flex-1"
        />
        {voiceId && <PreviewButton key={voiceId} voiceId={voiceId} />}
      </div>
    </AdminField>
  );
}

function PreviewButton({ voiceId }: { voiceId: string }) {
  const synthesis = useSynthesizeVoice();
  const [playingUrl, setPlayingUrl] = useState<string>();

  useEffect(() => {
    if (!playingUrl) return undefined;
    const audio = new Audio(playingUrl);
    const end = () => setPlayingUrl(undefined);
    audio.addEventListener('ended', end);
    playAlone(audio).catch(end);
    return () => audio.pause();
  }, [playingUrl]);

  function toggle() {
    if (playingUrl) return setPlayingUrl(undefined);
    synthesis.mutate({ text: PREVIEW_TEXT, voiceId }, { onSuccess: ({ fileUrl }) => setPlayingUrl(fileUrl) });
  }

  const restingPhase = synthesis.isPending ? 'preparing' : 'idle';
  return (
    <AdminButton
      variant="secondary"
      size="icon"
      aria-label={playingUrl ? '停止试听' : '试听语音'}
      disabled={synthesis.isPending}
      onClick={toggle}
    >
      <PreviewIcon phase={playingUrl ? 'playing' : restingPhase} />
    </AdminButton>
  );
}

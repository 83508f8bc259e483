import { useQuery } from '@tanstack/react-query';
import { Mic } from 'lucide-react';
import { useState, type ComponentProps } from 'react';
import type { VoicePreset } from '#core/api/voice.ts';
import { Button } from '#shell/ui/Button.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#shell/ui/Select.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { UnderlineTabBar } from '#shell/ui/UnderlineTabBar.tsx';
import { voiceCatalogueQuery } from './voiceQueries.ts';
import { PersonalVoiceRow, VoicePresetRow, type VoiceRowProps } from './voiceRows.tsx';

const VOICE_GENDER_FILTERS = { all: '全部性别', male: '男', female: '女' };
const VOICE_AGE_FILTERS = { all: '全部年龄', young: '年轻', adult: '成年', mature: '成熟' };

const tabs = [
  { id: 'official', label: '官方音色库' },
  { id: 'personal', label: '我的素材' },
] as const;

const libraries = {
  official: {
    Row: VoicePresetRow,
    loading: '加载音色列表中…',
    failed: '音色列表加载失败，请稍后重试。',
    empty: '当前筛选条件下没有可用音色。',
  },
  personal: {
    Row: PersonalVoiceRow,
    loading: '加载素材中…',
    failed: '我的素材加载失败，请稍后重试。',
    empty: '你还没有自己的声音素材。',
  },
};

interface VoiceLibraryProps extends Pick<VoiceRowProps, 'preview' | 'onToggle'> {
  selectedVoiceIds: readonly string[];
}

const passes = (filter: string, value: string) => filter === 'all' || filter === value;

/** The voices to choose from: the official ones with their filters, and the user's own. */
export function VoiceLibrary({ selectedVoiceIds, ...rowProps }: VoiceLibraryProps) {
  const catalogue = useQuery(voiceCatalogueQuery);
  const [library, setLibrary] = useState<VoicePreset['library']>('official');
  const [gender, setGender] = useState('all');
  const [ageGroup, setAgeGroup] = useState('all');

  const isOfficial = library === 'official';
  const { Row, loading, failed, empty } = libraries[library];
  const listed = (catalogue.data?.voices ?? [])
    .filter((voice) => voice.library === library)
    .filter((voice) => !isOfficial || (passes(gender, voice.gender) && passes(ageGroup, voice.ageGroup)));

  return (
    <section className="flex flex-col gap-3">
      <UnderlineTabBar
        tabs={tabs}
        activeTab={library}
        onSelect={setLibrary}
        tabTestIdPrefix="voice-library-tab"
        className="px-1"
      />
      <div role="tabpanel" data-testid={isOfficial ? undefined : 'voice-personal-panel'} className="space-y-3">
        {isOfficial ? (
          <div className="flex gap-2">
            <Filter
              label="性别"
              testId="voice-gender-filter"
              options={VOICE_GENDER_FILTERS}
              value={gender}
              onChange={setGender}
            />
            <Filter
              label="年龄"
              testId="voice-age-filter"
              options={VOICE_AGE_FILTERS}
              value={ageGroup}
              onChange={setAgeGroup}
            />
          </div>
        ) : (
          <div className="flex items-center gap-3">
            <Button variant="secondary" size="sm" disabled data-testid="voice-personal-clone" className="h-10">
              <Mic size={16} />
              复刻音色
            </Button>
            <span className="text-muted text-xs">暂未开放</span>
          </div>
        )}
        <div className="bg-surface divide-y overflow-hidden rounded-2xl border">
          {isOfficial && catalogue.data?.previewProviderConfigured === false && (
            <p data-testid="voice-preview-unavailable-hint" className="text-muted px-4 py-3 text-xs">
              当前环境未配置官方试听服务，暂时无法播放真实音色。
            </p>
          )}
          <QueryState
            query={catalogue}
            loading={
              <Note>
                <Spinner />
                {loading}
              </Note>
            }
            errorTitle={failed}
            isEmpty={() => listed.length === 0}
            empty={<Note data-testid="voice-empty-state">{empty}</Note>}
          >
            {() => (
              <ul className="divide-y">
                {listed.map((voice) => (
                  <Row
                    key={voice.voiceId}
                    voice={voice}
                    isSelected={selectedVoiceIds.includes(voice.voiceId)}
                    {...rowProps}
                  />
                ))}
              </ul>
            )}
          </QueryState>
        </div>
      </div>
    </section>
  );
}

const Note = (props: ComponentProps<'p'>) => (
  <p {...props} className="text-2sm text-muted flex items-center justify-center gap-2 px-4 py-8" />
);

interface FilterProps {
  label: string;
  testId: string;
  options: Readonly<Record<string, string> & { all: string }>;
  value: string;
  onChange: (value: string) => void;
}

const Filter = ({ label, testId, options, value, onChange }: FilterProps) => (
  <Select value={value} onValueChange={onChange}>
    <SelectTrigger aria-label={label} data-testid={testId} className="h-10 rounded-lg pr-2.5 pl-3.5 md:max-w-36">
      <SelectValue placeholder={options.all} />
    </SelectTrigger>
    <SelectContent>
      {Object.entries(options).map(([key, text]) => (
        <SelectItem key={key} value={key}>
          {text}
        </SelectItem>
      ))}
    </SelectContent>
  </Select>
);

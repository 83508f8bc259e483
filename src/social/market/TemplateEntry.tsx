import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { type SeedTemplate, STORY_SEED_TEMPLATES, WORLD_SEED_TEMPLATES } from '#characters/seeds.ts';
import { quickCreateRoute, workspaceRoute } from '#conversations/createCharacterFlow.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { Button } from '#shell/ui/Button.tsx';
import { EmptyState } from '#shell/ui/EmptyState.tsx';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { SearchField } from '#shell/ui/SearchField.tsx';
import { SegmentedButtons } from '#shell/ui/SegmentedButtons.tsx';
import { UnderlineTabBar } from '#shell/ui/UnderlineTabBar.tsx';
import { MARKET_CHARACTER_PRESETS, presetRoute } from './characterPresets.ts';
import { marketTemplatesQuery } from './marketQueries.ts';
import { BooksIcon, MarketTemplateList, type StartProps } from './MarketTemplateList.tsx';
import { isNotDefaultSystemCharacter } from './systemCharacters.ts';

const sections = [
  { id: 'character', label: '人物模板' },
  { id: 'story', label: '故事模板' },
  { id: 'world', label: '世界模板' },
] as const;

const subTabs = [
  { value: 'public', label: '公开模板', testId: 'market-entry-character-subtab-public' },
  { value: 'preset', label: '设定模板', testId: 'market-entry-character-subtab-preset' },
] as const;

const seedLists = { story: STORY_SEED_TEMPLATES, world: WORLD_SEED_TEMPLATES };

/** The market as a way into creating a character: from a public template, a preset or a seed. */
export function TemplateEntry(start: StartProps) {
  const [section, setSection] = useState<(typeof sections)[number]['id']>('character');
  const [subTab, setSubTab] = useState<(typeof subTabs)[number]['value']>('public');
  const [search, setSearch] = useState('');
  return (
    <>
      <UnderlineTabBar tabs={sections} activeTab={section} onSelect={setSection} className="-mt-3" />
      {section === 'character' ? (
        <>
          <SegmentedButtons
            label="人物模板"
            choices={subTabs}
            value={subTab}
            onChange={setSubTab}
            testId="market-entry-character-subtabs"
          />
          {subTab === 'public' ? <PublicTemplates {...start} search={search} onSearch={setSearch} /> : <Presets />}
        </>
      ) : (
        <Seeds seeds={seedLists[section]} />
      )}
    </>
  );
}

interface PublicTemplatesProps extends StartProps {
  search: string;
  onSearch: (search: string) => void;
}

function PublicTemplates({ search, onSearch, ...start }: PublicTemplatesProps) {
  const navigation = useStackNavigation();
  const templates = useQuery({
    ...marketTemplatesQuery(search),
    select: (all) => all.filter(isNotDefaultSystemCharacter),
  });
  return (
    <>
      <SearchField
        data-testid="market-entry-public-search"
        placeholder="搜一个适合开始的人设…"
        value={search}
        onChange={onSearch}
      />
      <MarketTemplateList
        {...start}
        query={templates}
        actionLabel="用这个开始"
        empty={
          <EmptyState
            icon={<BooksIcon />}
            title={search ? '没有找到适合直接开始的模板' : '现在还没有适合直接开始的模板'}
            hint={search ? '换个关键词试试，或者直接去完整编辑。' : '你可以先去完整编辑，从头把这个角色写出来。'}
            action={
              <Button
                size="sm"
                data-testid="market-entry-public-go-advanced"
                {...navigation.linkTo(quickCreateRoute().to)}
              >
                进入完整编辑
              </Button>
            }
          />
        }
      />
    </>
  );
}

function Presets() {
  const navigation = useStackNavigation();
  return (
    <ListSection>
      {MARKET_CHARACTER_PRESETS.map((preset) => {
        const { to, state } = presetRoute(preset);
        return (
          <ListRow key={preset.id} title={preset.name} subtitle={preset.hint} {...navigation.linkTo(to, { state })} />
        );
      })}
    </ListSection>
  );
}

function Seeds({ seeds }: { seeds: readonly SeedTemplate[] }) {
  const navigation = useStackNavigation();
  return (
    <ListSection>
      {seeds.map(({ id, icon, name, preview, seed }) => (
        <ListRow
          key={id}
          icon={
            <span aria-hidden="true" className="grid place-content-center">
              {icon}
            </span>
          }
          title={name}
          subtitle={preview}
          {...navigation.linkTo(workspaceRoute('story').to, { state: { storySeed: seed, templateId: id } })}
        />
      ))}
    </ListSection>
  );
}

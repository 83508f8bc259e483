import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { EmptyState } from '#shell/ui/EmptyState.tsx';
import { SearchField } from '#shell/ui/SearchField.tsx';
import { marketTemplatesQuery } from './marketQueries.ts';
import { BooksIcon, MarketTemplateList, type StartProps } from './MarketTemplateList.tsx';

const chip =
  'bg-raised text-muted aria-pressed:bg-accent aria-pressed:text-on-accent text-2sm min-h-8 max-w-full truncate rounded-full px-3 transition-colors';

/** All public templates, by search and category. */
export function MarketBrowser(start: StartProps) {
  const [search, setSearch] = useState('');
  const [category, setCategory] = useState<string>();
  const templates = useQuery(marketTemplatesQuery(search, category));
  // The selected one stays while the list loads or is empty: its chip is the way to clear it.
  const named = [...(templates.data ?? []).map((template) => template.category), category];
  const categories = [...new Set(named.filter(Boolean))];

  return (
    <>
      <SearchField data-testid="market-search-input" placeholder="搜索模板..." value={search} onChange={setSearch} />
      {categories.length > 0 && (
        <div role="group" aria-label="分类" className="flex flex-wrap gap-2">
          <button
            type="button"
            data-testid="market-category-all"
            aria-pressed={category === undefined}
            onClick={() => setCategory(undefined)}
            className={chip}
          >
            全部
          </button>
          {categories.map((name) => (
            <button
              key={name}
              type="button"
              data-testid={`market-category-${name}`}
              aria-pressed={name === category}
              onClick={() => setCategory(name === category ? undefined : name)}
              className={chip}
            >
              {name}
            </button>
          ))}
        </div>
      )}
      <MarketTemplateList
        {...start}
        query={templates}
        empty={
          <EmptyState
            icon={<BooksIcon />}
            title={search ? '没有找到匹配的模板' : '还没有公开模板'}
            hint={search ? '试试换个关键词' : '模板上线后会出现在这里'}
          />
        }
      />
    </>
  );
}

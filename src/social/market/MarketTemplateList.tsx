import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import type { DiscoverTemplate } from '#core/api/agents.ts';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { PageSpinner } from '#shell/ui/Spinner.tsx';
import { TemplateMarketCard } from './TemplateMarketCard.tsx';

export interface StartProps {
  onStart: (templateId: string) => void;
  isStarting: (templateId: string) => boolean;
}

interface MarketTemplateListProps extends StartProps {
  query: UseQueryResult<DiscoverTemplate[]>;
  actionLabel?: string;
  empty: ReactNode;
}

export const MarketTemplateList = ({ query, empty, isStarting, ...card }: MarketTemplateListProps) => (
  <QueryState query={query} loading={<PageSpinner />} isEmpty={({ length }) => length === 0} empty={empty}>
    {(templates) => (
      <ListSection>
        {templates.map((template) => (
          <TemplateMarketCard key={template.id} template={template} isStarting={isStarting(template.id)} {...card} />
        ))}
      </ListSection>
    )}
  </QueryState>
);

export const BooksIcon = () => (
  <span aria-hidden="true" className="grid place-content-center text-2xl">
    📚
  </span>
);

import { useInfiniteQuery, useMutation, useQuery } from '@tanstack/react-query';
import { Plus } from 'lucide-react';
import { useParams } from 'react-router';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { Button } from '#shell/ui/Button.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { LoadMore } from '#shell/ui/LoadMore.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import {
  installModeMutation,
  promptModeBindingsQuery,
  promptModeCatalogueQuery,
  removeBindingMutation,
  switchBindingMutation,
} from './promptModeQueries.ts';
import { AvailablePromptModeRow, PromptModeBindingRow } from './PromptModeRows.tsx';

const spinner = <Spinner size={20} className="text-muted mx-auto my-7" />;
const emptyBox = 'border-dashed bg-transparent';

const EmptyText = ({ children }: { children: string }) => (
  <p className="text-muted py-7 text-center text-sm">{children}</p>
);

export function AgentPromptModesPage() {
  const { agentId = '' } = useParams();
  const navigation = useStackNavigation();
  return (
    <StackPage
      title="提示词模式"
      headerTestId="agent-prompt-modes-title"
      backButtonTestId="agent-prompt-modes-back"
      headerRight={
        <Button
          variant="ghost"
          size="sm"
          data-testid="agent-prompt-modes-upload"
          {...navigation.linkTo(paths.createPromptMode(agentId))}
          className="text-accent -mr-2 gap-1 px-2"
        >
          <Plus size={16} />
          自定义
        </Button>
      }
    >
      <InstalledModes agentId={agentId} />
      <AvailableModes agentId={agentId} />
    </StackPage>
  );
}

function InstalledModes({ agentId }: { agentId: string }) {
  const query = useQuery(promptModeBindingsQuery(agentId));
  const switchBinding = useMutation(switchBindingMutation(agentId));
  const remove = useMutation(removeBindingMutation(agentId));
  const isEmpty = query.data?.length === 0;
  return (
    <ListSection title="已安装" contentClassName={isEmpty ? emptyBox : undefined}>
      <QueryState
        query={query}
        loading={spinner}
        isEmpty={() => isEmpty}
        empty={<EmptyText>还没有安装任何模式</EmptyText>}
      >
        {(bindings) =>
          bindings.map((binding) => (
            <PromptModeBindingRow
              key={binding.bindingId}
              binding={binding}
              isRemoving={remove.isPending}
              onToggle={(enabled) => switchBinding.mutate({ bindingId: binding.bindingId, enabled })}
              onRemove={() => remove.mutate(binding.bindingId)}
            />
          ))
        }
      </QueryState>
    </ListSection>
  );
}

function AvailableModes({ agentId }: { agentId: string }) {
  const catalogue = useInfiniteQuery(promptModeCatalogueQuery);
  const bindings = useQuery(promptModeBindingsQuery(agentId));
  const install = useMutation(installModeMutation(agentId));
  const installedIds = new Set(bindings.data?.map(({ promptModeId }) => promptModeId));
  const available = bindings.data && catalogue.data?.filter(({ id }) => !installedIds.has(id));
  const { isError, isRefetchError, refetch } = bindings.data ? catalogue : bindings;
  const isEmpty = available?.length === 0 && !catalogue.hasNextPage;
  return (
    <div>
      <ListSection title="可用模式" contentClassName={isEmpty ? emptyBox : 'empty:hidden'}>
        <QueryState
          query={{ data: available, isError, isRefetchError, refetch }}
          loading={spinner}
          isEmpty={() => isEmpty}
          empty={<EmptyText>暂无可用模式</EmptyText>}
        >
          {(modes) =>
            modes.map((mode) => (
              <AvailablePromptModeRow
                key={mode.id}
                mode={mode}
                isInstalling={install.isPending}
                onInstall={() => install.mutate(mode.id)}
              />
            ))
          }
        </QueryState>
      </ListSection>
      {available && <LoadMore query={catalogue} moreLabel="继续加载" />}
    </div>
  );
}

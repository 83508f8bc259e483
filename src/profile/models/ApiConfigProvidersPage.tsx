import { useMutation } from '@tanstack/react-query';
import { KeyRound, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { splitApiConfigsByType, type UserApiConfig } from '#core/api/apiConfig.ts';
import { messageOf } from '#core/lib/messageOf.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { LogoutButton } from '#shell/layout/LogoutButton.tsx';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { ConfirmAction } from '#shell/overlays/ConfirmAction.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { EmptyState } from '#shell/ui/EmptyState.tsx';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { apiConfigsQuery, deleteProviderMutation } from '../apiConfigQueries.ts';
import { AddProviderDialog } from './AddProviderDialog.tsx';
import { useCachePolicyQuery } from './useCachePolicyQuery.ts';

export function ApiConfigProvidersPage() {
  const { api_config: texts, errors } = useI18n();
  const query = useCachePolicyQuery(apiConfigsQuery);
  const deleteProvider = useMutation(deleteProviderMutation);
  const [isAdding, setIsAdding] = useState(false);
  const [idToDelete, setIdToDelete] = useState<string | null>(null);

  const section = (title: string, configs: UserApiConfig[]) =>
    configs.length > 0 && (
      <ListSection title={title}>
        {configs.map((config) => (
          <ProviderRow key={config.id} config={config} onDelete={setIdToDelete} />
        ))}
      </ListSection>
    );

  return (
    <StackPage
      title={texts.page_title}
      headerTestId="api-providers-header-title"
      backButtonTestId="api-providers-btn-back"
      headerRight={<LogoutButton testId="api-providers-header-logout" />}
      contentTestId="api-providers-page-content"
    >
      <QueryState
        query={query}
        isEmpty={({ configs }) => configs.length === 0}
        empty={
          <ListSection>
            <EmptyState icon={<KeyRound />} title={texts.empty} />
          </ListSection>
        }
      >
        {({ configs }) => {
          const { llm, search } = splitApiConfigsByType(configs);
          return (
            <>
              {section(texts.llm_section, llm)}
              {section(texts.search_section, search)}
            </>
          );
        }}
      </QueryState>
      <Button data-testid="api-providers-btn-add" onClick={() => setIsAdding(true)}>
        <Plus size={18} />
        {texts.add_provider}
      </Button>
      <AddProviderDialog isOpen={isAdding} onClose={() => setIsAdding(false)} />
      <ConfirmAction
        mutation={deleteProvider}
        target={idToDelete}
        onClose={() => setIdToDelete(null)}
        title={texts.delete_title}
        description={texts.delete_body}
        confirmLabel={texts.delete_confirm}
        cancelLabel={texts.delete_cancel}
        confirmVariant="destructive"
        errorText={(error) => messageOf(error, errors.generic)}
        confirmTestId="provider-confirm-delete"
        cancelTestId="provider-cancel-delete"
      />
    </StackPage>
  );
}

function ProviderRow({ config, onDelete }: { config: UserApiConfig; onDelete: (configId: string) => void }) {
  const { api_config: texts } = useI18n();
  const { id, providerId, providerName, configType, modelName, baseUrl, isActive } = config;
  return (
    <ListRow
      testId={`provider-row-${providerId}`}
      title={providerName}
      titleClassName="truncate"
      subtitle={`${configType === 'search' ? texts.search_capability : modelName} · ${baseUrl}`}
      meta={isActive && <span className="text-success">{texts.active}</span>}
      trailing={
        <Button
          variant="ghost"
          size="icon"
          aria-label={`${texts.delete_confirm} ${providerName}`}
          data-testid={`provider-btn-delete-${providerId}`}
          onClick={() => onDelete(id)}
          className="-mr-2"
        >
          <Trash2 size={18} />
        </Button>
      }
    />
  );
}

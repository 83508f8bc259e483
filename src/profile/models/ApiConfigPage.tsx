import { KeyRound, Layers } from 'lucide-react';
import { LogoutButton } from '#shell/layout/LogoutButton.tsx';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { apiConfigsQuery, modelPackagesQuery } from '../apiConfigQueries.ts';
import { SETTINGS_ROW_WRAPPING_SUBTITLE } from '../settings/rowStyles.ts';
import { SectionNote } from '../settings/SectionNote.tsx';
import { effectivePackage } from './effectivePackage.ts';
import { useModelSettingsCopy } from './modelTexts.ts';
import { useCachePolicyQuery } from './useCachePolicyQuery.ts';

export function ApiConfigPage() {
  const texts = useModelSettingsCopy();
  const navigation = useStackNavigation();
  const catalogQuery = useCachePolicyQuery(modelPackagesQuery);
  const configsQuery = useCachePolicyQuery(apiConfigsQuery);
  return (
    <StackPage
      title={texts.pageTitle}
      headerTestId="api-config-header-title"
      backButtonTestId="api-config-btn-back"
      headerRight={<LogoutButton testId="api-config-header-logout" />}
      contentTestId="api-config-page-content"
    >
      <ListSection>
        <SectionNote>{texts.hint}</SectionNote>
      </ListSection>
      <QueryState query={catalogQuery}>
        {({ packages, targets }) => (
          <ListSection>
            <ListRow
              testId="api-config-nav-models"
              icon={<Layers />}
              title={texts.modelPackages}
              subtitle={texts.modelPackagesDesc}
              subtitleClassName={SETTINGS_ROW_WRAPPING_SUBTITLE}
              {...navigation.linkTo(paths.apiConfigModels)}
            />
            {targets.map((target) => (
              <ListRow
                key={target.key}
                testId={`api-config-package-summary-${target.key}`}
                className="min-h-11 pl-12"
                titleClassName="truncate text-sm"
                title={target.label}
                meta={effectivePackage(packages, target)?.name ?? texts.noPackage}
              />
            ))}
          </ListSection>
        )}
      </QueryState>
      <QueryState query={configsQuery}>
        {({ configs }) => {
          const activeCount = configs.filter(({ isActive }) => isActive).length;
          return (
            <ListSection>
              <ListRow
                testId="api-config-nav-providers"
                icon={<KeyRound />}
                title={texts.myProviders}
                subtitle={
                  <>
                    <span className="text-foreground block">
                      {activeCount > 0 ? texts.providerCount(activeCount) : texts.noProviders}
                    </span>
                    {texts.myProvidersDesc}
                  </>
                }
                subtitleClassName={SETTINGS_ROW_WRAPPING_SUBTITLE}
                {...navigation.linkTo(paths.apiConfigProviders)}
              />
            </ListSection>
          );
        }}
      </QueryState>
    </StackPage>
  );
}

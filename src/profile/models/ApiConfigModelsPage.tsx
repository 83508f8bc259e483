import { useMutation } from '@tanstack/react-query';
import { LogoutButton } from '#shell/layout/LogoutButton.tsx';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { modelPackagesQuery, selectPackageMutation } from '../apiConfigQueries.ts';
import { SectionNote } from '../settings/SectionNote.tsx';
import { effectivePackage } from './effectivePackage.ts';
import { ModelPackageOption } from './ModelPackageOption.tsx';
import { useModelPackagesCopy } from './modelTexts.ts';
import { useCachePolicyQuery } from './useCachePolicyQuery.ts';

export function ApiConfigModelsPage() {
  const texts = useModelPackagesCopy();
  const query = useCachePolicyQuery(modelPackagesQuery);
  const select = useMutation(selectPackageMutation);
  return (
    <StackPage
      title={texts.pageTitle}
      headerTestId="api-models-header-title"
      backButtonTestId="api-models-btn-back"
      headerRight={<LogoutButton testId="api-models-header-logout" />}
      contentTestId="api-models-page-content"
    >
      <QueryState query={query}>
        {({ packages, targets }) => (
          <>
            <ListSection>
              <SectionNote>{packages.length > 0 ? texts.hint : texts.empty}</SectionNote>
            </ListSection>
            {packages.length > 0 &&
              targets.map((target) => (
                <ListSection
                  key={target.key}
                  testId={`api-model-target-${target.key}`}
                  contentClassName="space-y-2 divide-y-0 p-4 wrap-anywhere"
                >
                  <header className="flex flex-wrap items-baseline justify-between gap-x-3 gap-y-1 pb-1">
                    <h2 className="text-md">{target.label}</h2>
                    <span className="text-2xs text-muted font-mono">{target.agentKey}</span>
                    <p className="text-muted w-full text-xs">{target.description}</p>
                  </header>
                  {packages.map((each) => (
                    <ModelPackageOption
                      key={each.id}
                      modelPackage={each}
                      targetKey={target.key}
                      isSelected={each === effectivePackage(packages, target)}
                      isBusy={select.isPending}
                      onSelect={() => select.mutate({ targetKey: target.key, packageId: each.id })}
                    />
                  ))}
                  {select.isPending && (
                    <p className="text-muted flex items-center gap-2 text-xs">
                      <Spinner size={14} />
                      {texts.loading}
                    </p>
                  )}
                </ListSection>
              ))}
          </>
        )}
      </QueryState>
    </StackPage>
  );
}

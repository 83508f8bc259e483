import { ArrowDown, ArrowUp, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import { AdminLoadError } from '#admin/frame/widgets/AdminQueryState.tsx';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { useAdminModelOptions, useAdminProviderInstances } from '../modelQueries.ts';
import { type ChainEntry, changeEntry, moveEntry, removeEntry } from './chain.ts';
import { ChainEntryFields } from './ChainEntryFields.tsx';
import { ChainList, ChainRow } from './ChainList.tsx';
import { ModelPickerDialog } from './ModelPickerDialog.tsx';
import type { ChainSubject } from './subject.ts';

interface ChainEditorProps {
  draft: readonly ChainEntry[];
  constraints: ChainSubject['constraints'];
  onChange: (draft: ChainEntry[]) => void;
}

export function ChainEditor({ draft, constraints, onChange }: ChainEditorProps) {
  const texts = useI18n().admin.model_routing_meta;
  const options = useAdminModelOptions();
  const providers = useAdminProviderInstances();
  const failedLoad = [options, providers].find((query) => query.isLoadingError);
  // By key, not by place: the entry may move while the picker still waits for its lists.
  const [pickingKey, setPickingKey] = useState<number>();
  const picking = draft.find(({ key }) => key === pickingKey);

  return (
    <>
      {failedLoad && <AdminLoadError query={failedLoad} />}
      <ChainList emptyText={texts.no_models}>
        {draft.map((entry, index) => (
          <ChainRow
            key={entry.key}
            index={index}
            testId={`admin-routing-row-${index}`}
            className="items-start *:first:my-1 xl:items-end"
          >
            <div className="flex min-w-0 flex-1 flex-wrap items-end gap-2">
              <ChainEntryFields
                entry={entry}
                index={index}
                onChange={(changes) => onChange(changeEntry(draft, entry.key, changes))}
                onPickModel={() => setPickingKey(entry.key)}
              />
              <div className="ml-auto flex min-h-8 items-center">
                <AdminIconButton
                  icon={ArrowUp}
                  label="上移"
                  data-testid={`admin-routing-up-${index}`}
                  disabled={index === 0}
                  onClick={() => onChange(moveEntry(draft, index, index - 1))}
                />
                <AdminIconButton
                  icon={ArrowDown}
                  label="下移"
                  data-testid={`admin-routing-down-${index}`}
                  disabled={index === draft.length - 1}
                  onClick={() => onChange(moveEntry(draft, index, index + 1))}
                />
                <AdminIconButton
                  icon={Trash2}
                  label="移除"
                  data-testid={`admin-routing-remove-${index}`}
                  onClick={() => onChange(removeEntry(draft, index))}
                  className="text-destructive hover:text-destructive"
                />
              </div>
            </div>
          </ChainRow>
        ))}
      </ChainList>
      {options.data && providers.data && (
        <ModelPickerDialog
          open={picking !== undefined}
          modelOptions={options.data}
          providerInstances={providers.data}
          currentValue={picking?.modelRef ?? ''}
          requiredCapabilities={constraints.requiredCapabilities}
          scopeInputModalities={constraints.inputModalities}
          scopeOutputModalities={constraints.outputModalities}
          onSelect={(modelRef) => picking && onChange(changeEntry(draft, picking.key, { modelRef }))}
          onClose={() => setPickingKey(undefined)}
        />
      )}
    </>
  );
}

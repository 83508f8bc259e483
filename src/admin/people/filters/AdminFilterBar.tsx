import { ListFilter, Plus, RotateCcw } from 'lucide-react';
import { useState } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { DropdownMenu, DropdownMenuItem } from '#shell/ui/DropdownMenu.tsx';
import {
  type AdminFilterField,
  type AdminFilterState,
  type AdminFilterToken,
  countCompleteFilterTokens,
  createFilterToken,
  findField,
} from './filterState.ts';
import { FilterTokenEditor } from './FilterTokenEditor.tsx';

interface AdminFilterBarProps {
  fields: readonly AdminFilterField[];
  state: AdminFilterState;
  onChange: (state: AdminFilterState) => void;
  onReset: () => void;
}

export function AdminFilterBar({ fields, state, onChange, onReset }: AdminFilterBarProps) {
  const { tokens, groupBy } = state;
  const [addedIndex, setAddedIndex] = useState(-1);
  const setTokens = (next: AdminFilterToken[]) => onChange({ groupBy, tokens: next });
  function addToken(field: AdminFilterField) {
    setAddedIndex(tokens.length);
    setTokens([...tokens, createFilterToken(field)]);
  }
  const count = countCompleteFilterTokens(state, fields);
  const groupOptions = fields
    .filter(({ type }) => type === 'enum' || type === 'boolean')
    .map(({ key, label }) => ({ value: key, label: `按${label}分组` }));
  return (
    <div
      data-testid="admin-filter-bar"
      className={mergeClassNames(
        'flex min-w-0 grow flex-wrap items-center gap-2',
        tokens.length ? 'basis-64' : 'basis-40',
      )}
    >
      <span className="text-muted flex items-center gap-1.5">
        <ListFilter className="size-4" />
        <span className="max-sm:hidden">筛选</span>
        {count > 0 && (
          <b className="bg-accent text-3xs text-on-accent min-w-4 rounded-full px-1 py-px text-center font-medium">
            {count}
          </b>
        )}
      </span>
      {tokens.map((token, index) => (
        <FilterTokenEditor
          key={index}
          field={findField(fields, token.field)}
          token={token}
          autoFocus={index === addedIndex}
          onChange={(next) => setTokens(tokens.with(index, next))}
          onRemove={() => setTokens(tokens.toSpliced(index, 1))}
        />
      ))}
      <DropdownMenu
        align="start"
        className="rounded-md text-xs"
        trigger={
          <AdminButton variant="ghost" aria-label="添加筛选" className="px-2">
            <Plus />
            <span className="max-sm:hidden">添加筛选</span>
          </AdminButton>
        }
      >
        {fields.map((field) => (
          <DropdownMenuItem key={field.key} onSelect={() => addToken(field)} className="rounded-sm">
            {field.label}
          </DropdownMenuItem>
        ))}
      </DropdownMenu>
      {groupOptions.length > 0 && (
        <AdminSelect
          aria-label="分组方式"
          value={groupOptions.find(({ value }) => value === groupBy)?.value ?? ''}
          options={[{ value: '', label: '不分组' }, ...groupOptions]}
          onValueChange={(key) => onChange({ tokens, groupBy: key || null })}
        />
      )}
      {(count > 0 || groupBy) && (
        <AdminButton variant="ghost" aria-label="重置筛选" onClick={onReset} className="px-2">
          <RotateCcw />
          <span className="max-sm:hidden">重置</span>
        </AdminButton>
      )}
    </div>
  );
}

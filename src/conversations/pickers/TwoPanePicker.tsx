import type { UseMutationResult } from '@tanstack/react-query';
import { X } from 'lucide-react';
import { useCallback, useMemo, useState, type Dispatch, type ReactNode, type SetStateAction } from 'react';
import { messageOf } from '#core/lib/messageOf.ts';
import { InertFields } from '#shell/forms/InertFields.tsx';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { ResponsiveDialog } from '#shell/overlays/ResponsiveDialog.tsx';
import { ResponsiveFullscreenSheet } from '#shell/overlays/ResponsiveFullscreenSheet.tsx';
import { SheetHeader } from '#shell/overlays/SheetHeader.tsx';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import { SearchField } from '#shell/ui/SearchField.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { type PickerItem, type ContactPickerSection, searchSections } from './contactSections.ts';
import { ContactSummary, SelectableContactSections } from './SelectableContactSections.tsx';

interface PickerTexts {
  title: string;
  description?: string;
  /** What a screen reader calls the way out, on a desktop and on a phone. */
  close: string;
  back: string;
  search: string;
  /** Nobody is there to be chosen. */
  empty: string;
  /** Over those who are chosen. */
  chosen: string;
  /** In their place while there are none. */
  noneChosen: string;
  cancel: string;
  confirm: string;
  /** When a failure does not say more. */
  failed: string;
}

interface TwoPanePickerProps<Item extends PickerItem, Answer, Target> {
  isOpen: boolean;
  onClose: () => void;
  /** "-desktop-…" and "-mobile-…" follow. */
  testIdPrefix: string;
  texts: PickerTexts;
  sections: readonly ContactPickerSection<Item>[];
  /** In the order in which they were chosen. */
  selected: readonly Item[];
  onSelect: Dispatch<SetStateAction<readonly Item[]>>;
  isSingle?: boolean;
  isDestructive?: boolean;
  /** The search passes over the line under a name. */
  searchByNameOnly?: boolean;
  /** How many are chosen, or who. A phone has one line for it. */
  summary: string;
  mobileSummary: string;
  /** What is still missing, for instance. */
  hint?: string;
  /** Stands beside the summary on a desktop. */
  emblem?: ReactNode;
  /** What else is to be decided. */
  options?: ReactNode;
  note?: string;
  /** The picker closes when this has succeeded, and shows why when it has not. */
  mutation: UseMutationResult<Answer, Error, Target>;
  /** What confirming hands to the mutation. Without it the choice can't be confirmed. */
  target: NoInfer<Target> | undefined;
  /** Called after it has closed. */
  onConfirmed?: (answer: Answer) => void;
  mobileAvoidTabBar?: boolean;
}

/**
 * Contacts to choose from and what is to happen with them: two panes in a dialog on a desktop, a page on a phone. What
 * was chosen and searched for goes when it closes; the last failure stays until the next try.
 */
export function TwoPanePicker<Item extends PickerItem, Answer, Target>(
  props: TwoPanePickerProps<Item, Answer, Target>,
) {
  const { isOpen, onClose, texts, sections, selected, onSelect, isSingle = false, isDestructive = false } = props;
  const isDesktop = useIsDesktop();
  const testId = `${props.testIdPrefix}-${isDesktop ? 'desktop' : 'mobile'}`;
  const [search, setSearch] = useState('');
  const byNameOnly = props.searchByNameOnly;
  const found = useMemo(() => searchSections(sections, search, { byNameOnly }), [sections, search, byNameOnly]);

  const { target } = props;
  const { mutate, isPending, error, reset } = props.mutation;
  const close = () => {
    // Whoever leaves doesn't wait for the answer: the next choice is free, and nothing opens by itself.
    if (isPending) reset();
    setSearch('');
    onSelect([]);
    onClose();
  };
  const finish = (answer: Answer) => {
    close();
    props.onConfirmed?.(answer);
  };

  const toggle = useCallback(
    (item: Item) =>
      onSelect((chosen) => {
        const others = chosen.filter(({ selectionKey }) => selectionKey !== item.selectionKey);
        if (others.length < chosen.length) return others;
        return isSingle ? [item] : [...chosen, item];
      }),
    [onSelect, isSingle],
  );

  const list = (
    <InertFields isInert={isPending}>
      <SelectableContactSections
        sections={found}
        selected={selected}
        onToggle={toggle}
        emptyText={texts.empty}
        testIdPrefix={testId}
        mark={isSingle ? 'radio' : 'circle'}
        isDestructive={isDestructive}
      />
    </InertFields>
  );
  const options = props.options && <InertFields isInert={isPending}>{props.options}</InertFields>;
  const searchField = (start?: ReactNode) => (
    <SearchField
      value={search}
      onChange={setSearch}
      placeholder={texts.search}
      data-testid={`${testId}-search-input`}
      start={start}
    />
  );
  const failure = error && <FormError data-testid={`${testId}-error`}>{messageOf(error, texts.failed)}</FormError>;
  const confirm = (
    <Button
      variant={isDestructive ? 'destructive' : 'default'}
      data-testid={`${testId}-confirm`}
      disabled={target === undefined || isPending}
      onClick={() => target !== undefined && mutate(target, { onSuccess: finish })}
      className="w-full"
    >
      {isPending && <Spinner />}
      {texts.confirm}
    </Button>
  );

  if (!isDesktop) {
    return (
      <ResponsiveFullscreenSheet
        isOpen={isOpen}
        onClose={close}
        showBackdrop={false}
        mobileAvoidTabBar={props.mobileAvoidTabBar}
        data-testid={`${testId}-page`}
        mobileClassName="flex flex-col"
      >
        <div className="min-h-0 flex-1 scroll-pt-28 overflow-y-auto">
          {/* On a turned phone it scrolls away: otherwise there is no room for the list. */}
          <div className="top-0 z-10 [@media(min-height:30rem)]:sticky">
            <SheetHeader title={texts.title} backLabel={texts.back} backTestId={`${testId}-back`} onBack={close}>
              {texts.description && (
                <p className="text-2sm text-muted mb-3 text-center text-balance">{texts.description}</p>
              )}
              {searchField(
                isSingle || selected.length === 0 ? undefined : <ChosenFaces items={selected} testId={testId} />,
              )}
            </SheetHeader>
          </div>
          <div className="px-2 pt-3">
            {options && <div className="mb-3 px-2">{options}</div>}
            {list}
          </div>
        </div>
        <footer className="page-footer-chrome shrink-0 space-y-2 px-4 pt-3 pb-(--page-safe-bottom)">
          <p className="text-2sm flex justify-between gap-3">
            <span className="truncate">{props.mobileSummary}</span>
            <span className="text-muted shrink-0">{props.hint}</span>
          </p>
          {failure}
          {confirm}
        </footer>
      </ResponsiveFullscreenSheet>
    );
  }

  return (
    <ResponsiveDialog
      isOpen={isOpen}
      onClose={close}
      data-testid={`${testId}-dialog`}
      desktopClassName="grid h-[min(76vh,720px)] min-h-[min(560px,100%)] max-w-[920px] grid-cols-[minmax(0,1fr)_320px] overflow-hidden"
    >
      <div className="flex min-h-0 flex-col">
        <header className="space-y-4 p-6 pb-3">
          <div className="flex items-start justify-between gap-3">
            <div>
              <h2 className="text-lg">{texts.title}</h2>
              {texts.description && <p className="text-2sm text-muted mt-1">{texts.description}</p>}
            </div>
            <Button
              variant="ghost"
              size="icon"
              aria-label={texts.close}
              data-testid={`${testId}-close`}
              onClick={close}
              className="-mt-1.5 -mr-2"
            >
              <X size={20} />
            </Button>
          </div>
          {searchField()}
        </header>
        <div className="min-h-0 flex-1 overflow-y-auto px-3 pb-4">{list}</div>
      </div>
      <div className="bg-surface flex min-h-0 flex-col gap-4 border-l p-6">
        <div className="flex items-center justify-between gap-3">
          <div className="min-w-0">
            <h3 className="text-sm">{texts.chosen}</h3>
            <p className="text-2sm text-muted truncate">{props.summary}</p>
          </div>
          {props.emblem}
        </div>
        {props.hint && <p className="text-2sm text-muted">{props.hint}</p>}
        <ul data-testid={`${testId}-selected-list`} className="-mx-2 min-h-0 flex-1 overflow-y-auto">
          {selected.map((item) => (
            <li
              key={item.selectionKey}
              data-testid={`${testId}-selected-${item.selectionKey}`}
              className="flex items-center gap-3 px-2 py-1.5"
            >
              <ContactSummary item={item} />
            </li>
          ))}
          {selected.length === 0 && <li className="text-2sm text-muted px-2 py-8 text-center">{texts.noneChosen}</li>}
        </ul>
        {props.note && <p className="text-muted text-xs">{props.note}</p>}
        {options}
        {failure}
        <div className="grid grid-cols-2 gap-3">
          <Button variant="secondary" data-testid={`${testId}-cancel`} onClick={close}>
            {texts.cancel}
          </Button>
          {confirm}
        </div>
      </div>
    </ResponsiveDialog>
  );
}

/** The pictures of those who are chosen, in the search field. */
const ChosenFaces = ({ items, testId }: { items: readonly PickerItem[]; testId: string }) => (
  <span
    data-testid={`${testId}-search-input-avatars`}
    aria-hidden="true"
    className="absolute inset-y-0 left-3 flex w-24 items-center -space-x-2 overflow-hidden"
  >
    {items.map((item) => (
      <Avatar
        key={item.selectionKey}
        src={item.avatarUrl}
        variants={item.avatarVariants}
        name={item.label}
        className="size-7"
      />
    ))}
  </span>
);

import { Check, type LucideIcon } from 'lucide-react';
import { DropdownMenu as Primitive } from 'radix-ui';
import { type ComponentProps, type ReactElement, type SyntheticEvent, use } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { keepMovedFocus, popupClasses, PopupContext, PopupLayer, usePopupState } from '#shell/overlays/popupLayer.tsx';

interface DropdownMenuProps extends ComponentProps<typeof Primitive.Content> {
  /** The button that opens it. */
  trigger: ReactElement;
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
}

/** A row must not take a click on its menu for its own. */
const stop = (event: SyntheticEvent) => event.stopPropagation();

/** The actions behind a button. For a menu at a point, as after a long press, there is `PopoverMenu`. */
export function DropdownMenu({ trigger, open, onOpenChange, className, children, ...props }: DropdownMenuProps) {
  const popup = usePopupState({ open, onOpenChange });
  return (
    // The layer closes off the page. The primitive's own trap would take the focus from a dialog that an item opens.
    <Primitive.Root {...popup} modal={false}>
      <Primitive.Trigger asChild onClick={stop}>
        {trigger}
      </Primitive.Trigger>
      <Primitive.Portal>
        <Primitive.Content
          align="end"
          sideOffset={4}
          collisionPadding={8}
          onClick={stop}
          onCloseAutoFocus={keepMovedFocus}
          {...props}
          className={mergeClassNames(
            popupClasses,
            'text-2sm max-h-(--radix-popper-available-height) overflow-y-auto p-1',
            className,
          )}
        >
          <PopupContext value={popup}>
            <PopupLayer />
            {children}
          </PopupContext>
        </Primitive.Content>
      </Primitive.Portal>
    </Primitive.Root>
  );
}

const itemClasses =
  'focus:bg-raised flex min-h-8 cursor-pointer items-center gap-2.5 rounded-lg px-2.5 py-1 outline-none select-none data-disabled:pointer-events-none data-disabled:opacity-50 pointer-coarse:min-h-10';

interface DropdownMenuItemProps extends Omit<ComponentProps<typeof Primitive.Item>, 'asChild'> {
  icon?: LucideIcon;
  /** For what can't be taken back. */
  isDestructive?: boolean;
}

export function DropdownMenuItem({
  icon: Icon,
  isDestructive,
  onSelect,
  className,
  children,
  ...props
}: DropdownMenuItemProps) {
  const { onOpenChange } = use(PopupContext);
  function select(event: Event) {
    // The primitive closes it only once the change has rendered, and under an open menu no new field gets the focus.
    onOpenChange(false);
    onSelect?.(event);
  }
  return (
    <Primitive.Item
      {...props}
      onSelect={select}
      className={mergeClassNames(itemClasses, isDestructive && 'text-destructive', className)}
    >
      {Icon && (
        <Icon aria-hidden="true" className={mergeClassNames('size-4 shrink-0', !isDestructive && 'text-muted')} />
      )}
      {children}
    </Primitive.Item>
  );
}

/** The menu stays open, for the next one. */
export const DropdownMenuCheckboxItem = ({
  className,
  children,
  ...props
}: ComponentProps<typeof Primitive.CheckboxItem>) => (
  <Primitive.CheckboxItem
    {...props}
    onSelect={(event) => event.preventDefault()}
    className={mergeClassNames(itemClasses, className)}
  >
    <Check className={mergeClassNames('text-accent size-4 shrink-0', !props.checked && 'invisible')} />
    {children}
  </Primitive.CheckboxItem>
);

export const DropdownMenuSeparator = () => <Primitive.Separator className="bg-line -mx-1 my-1 h-px" />;

import { type ComponentProps, useState } from 'react';
import { clamp } from '#core/lib/clamp.ts';
import { AdminInput } from './AdminInput.tsx';

/*
 * Inputs for values that aren't texts. The form gets the normalised value at every key, so it can be saved at any
 * time; the input keeps what was typed ("-", "1.", "a, ") until it is left.
 */

interface ValueProps<Value> {
  value: Value;
  onValueChange: (value: Value) => void;
}

type InputProps = Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'onBlur' | 'min' | 'max'>;

/** The props of an input for any such value. */
export function useTypedText<Value>(
  { value, onValueChange }: ValueProps<Value>,
  parse: (text: string) => Value,
  format: (value: Value) => string,
) {
  const [typed, setTyped] = useState<string>();
  // A value that was set from outside takes the place of the typed text.
  const isTypedCurrent = typed !== undefined && format(parse(typed)) === format(value);
  return {
    value: isTypedCurrent ? typed : format(value),
    onChange({ target }: { target: { value: string } }) {
      setTyped(target.value);
      onValueChange(parse(target.value));
    },
    onBlur: () => setTyped(undefined),
  };
}

interface AdminNumberInputProps<Empty> extends InputProps, ValueProps<number | NoInfer<Empty>> {
  /** The value of a text that is empty or no number: null for an optional number. */
  emptyValue: Empty;
  min?: number;
  max?: number;
  isInteger?: boolean;
}

export function AdminNumberInput<Empty extends number | null>(props: AdminNumberInputProps<Empty>) {
  const { value, onValueChange, emptyValue, min = -Infinity, max = Infinity, isInteger, ...attributes } = props;
  function parse(text: string) {
    // Tables show 20,000, so people type it: it must not become 20.
    const number = Number.parseFloat(text.replaceAll(/[,，](?=\d{3})/g, ''));
    return Number.isFinite(number) ? clamp(isInteger ? Math.trunc(number) : number, min, max) : emptyValue;
  }
  const typedText = useTypedText({ value, onValueChange }, parse, (number) => String(number ?? ''));
  // A phone's number pad has no minus.
  return <AdminInput inputMode={min >= 0 ? 'decimal' : 'text'} {...attributes} {...typedText} />;
}

const splitAtCommas = (text: string) =>
  text
    .split(/[,，]/)
    .map((item) => item.trim())
    .filter(Boolean);

/** Items between commas of either width. */
export function AdminListInput({ value, onValueChange, ...attributes }: InputProps & ValueProps<string[]>) {
  const typedText = useTypedText({ value, onValueChange }, splitAtCommas, (items) => items.join(', '));
  return <AdminInput {...attributes} {...typedText} />;
}

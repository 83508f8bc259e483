import { type ComponentProps, useState } from 'react';
import { clamp } from '#core/lib/clamp.ts';
import { AdminInput } from './AdminInput.tsx';

/*
 * Inputs for values that aren't texts. The form gets the normalised value at every key; the input keeps what was typed
 * ("1.", "a, ") until it is left.
 */

interface ValueProps<Value> {
  value: Value;
  onValueChange: (value: Value) => void;
}

type InputProps = Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'onBlur' | 'min' | 'max'>;

/** The props of an input for any such value. */
function useTypedText<Value extends number | null | string[]>(
  { value, onValueChange }: ValueProps<Value>,
  parse: (text: string) => Value,
  format: (value: Value) => string,
) {
  const [typed, setTyped] = useState<string>();
  // A value that was set from outside takes the place of the typed text.
  const isTypedCurrent = typed !== undefined && String(parse(typed)) === String(value);
  return {
    value: isTypedCurrent ? typed : format(value),
    onChange({ target }: { target: { value: string } }) {
      setTyped(target.value);
      onValueChange(parse(target.value));
    },
    onBlur: () => !Number.isNaN(value) && setTyped(undefined),
  };
}

interface AdminNumberInputProps<Empty> extends InputProps, ValueProps<number | NoInfer<Empty>> {
  /** The value of an empty text: null for an optional number. */
  emptyValue: Empty;
  min?: number;
  max?: number;
  isInteger?: boolean;
}

const toHalfWidth = (text: string) =>
  text.replaceAll(/[！-～]/g, (letter) => String.fromCharCode(letter.charCodeAt(0) - 0xfee0));

/** 20,000 or 20 000, as tables show it and people type it. 0,125 is something else. */
const GROUPED_NUMBER = /^[-+]?[1-9]\d{0,2}([,\s]\d{3})+(\.\d*)?$/;

/** NaN for any other text. */
function readNumber(typed: string): number {
  const text = toHalfWidth(typed);
  const digits = GROUPED_NUMBER.test(text) ? text.replaceAll(/[,\s]/g, '') : text;
  return /^[-+]?[\d.]+$/.test(digits) ? Number(digits) : NaN;
}

/**
 * A text that is no number stays, and gives the form NaN, which no request takes: whatever the form looks like, a
 * mistyped number is never saved as another one.
 */
export function AdminNumberInput<Empty extends number | null>(props: AdminNumberInputProps<Empty>) {
  const { value, onValueChange, emptyValue, min = -Infinity, max = Infinity, isInteger, ...attributes } = props;
  function parse(text: string) {
    if (!text.trim()) return emptyValue;
    const number = readNumber(text.trim());
    return clamp(isInteger ? Math.trunc(number) : number, min, max);
  }
  const isMistyped = Number.isNaN(value);
  const typedText = useTypedText({ value, onValueChange }, parse, (number) => (isMistyped ? '' : String(number ?? '')));
  return (
    <AdminInput
      // A phone's number pad has no minus.
      inputMode={min >= 0 ? 'decimal' : 'text'}
      {...attributes}
      {...typedText}
      ref={(input) => input?.setCustomValidity(isMistyped ? '请填写数字' : '')}
      aria-invalid={isMistyped || undefined}
    />
  );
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

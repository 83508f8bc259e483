interface TextDraft<Name extends string> {
  values: Record<NoInfer<Name>, string>;
  set: (name: NoInfer<Name>, value: string) => void;
}

/** Ties a control to a text of a `useRecordDraft`: `<AdminTextField label="名称" {...textField(draft, 'name')} />`. */
export const textField = <Name extends string>(draft: TextDraft<Name>, name: Name) => ({
  value: draft.values[name],
  onValueChange: (value: string) => draft.set(name, value),
});

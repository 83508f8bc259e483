/** What an account is bound to. */
export const BindingValue = ({ value }: { value?: string | null }) => (
  <span className="text-2sm text-muted truncate">{value ?? '未绑定'}</span>
);

import { AdminField, AdminTextField } from '#admin/frame/widgets/AdminField.tsx';
import { AdminInput } from '#admin/frame/widgets/AdminInput.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { FlagNote, ROLLOUT_MODE_OPTIONS } from './flagLabels.tsx';
import type { FlagRuleForm } from './flagRules.ts';

interface FlagRuleFieldsProps {
  form: FlagRuleForm;
  onChange: (changes: Partial<FlagRuleForm>) => void;
}

export const FlagRuleFields = ({ form, onChange }: FlagRuleFieldsProps) => (
  <>
    <AdminField label="模式">
      <AdminSelect
        aria-label="模式"
        testId="feature-flag-target-mode"
        options={ROLLOUT_MODE_OPTIONS.options}
        value={form.mode}
        onValueChange={(mode) => onChange({ mode })}
      />
    </AdminField>
    {form.mode === 'whitelist' && (
      <AdminTextField
        label="开放用户 ID"
        placeholder="每行一个 userId，也可以用逗号分隔"
        testId="feature-flag-target-whitelist"
        rows={5}
        value={form.whitelistText}
        onValueChange={(whitelistText) => onChange({ whitelistText })}
      />
    )}
    {form.mode === 'blacklist' && (
      <AdminTextField
        label="排除用户 ID"
        placeholder="这些用户不会看到该功能"
        testId="feature-flag-target-blacklist"
        rows={5}
        value={form.blacklistText}
        onValueChange={(blacklistText) => onChange({ blacklistText })}
      />
    )}
    {form.mode === 'percentage' && (
      <AdminField label="开放比例">
        <AdminInput
          type="number"
          min={0}
          max={100}
          step="any"
          data-testid="feature-flag-target-percentage"
          value={form.percentage}
          onChange={(event) => onChange({ percentage: event.target.value })}
          className="mr-2 w-24"
        />
        %
      </AdminField>
    )}
    {form.mode === 'all' && <FlagNote tone="success">保存后可执行全量放开，所有用户都会看到该功能。</FlagNote>}
    {form.mode === 'off' && <FlagNote>保存未启用策略后，所有用户都不会看到该功能。</FlagNote>}
  </>
);

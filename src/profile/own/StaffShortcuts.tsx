import { Bug, ShieldCheck, type LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { useStore } from 'zustand';
import { runtimeConfig } from '#core/platform/runtime.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { canUseAdminDebugTools, DebugPanelStore } from '#shell/layout/debugPanelStore.ts';
import { paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';

export function StaffShortcuts() {
  const { admin } = useI18n();
  const navigation = useStackNavigation();
  const { enabled, toggleEnabled } = useStore(DebugPanelStore);
  return (
    <div className="grid auto-cols-fr grid-flow-col gap-3">
      <Shortcut
        icon={ShieldCheck}
        title={admin.title}
        aria-label={admin.title}
        subtitle="运营与调试"
        badge="Admin"
        testId="profile-shortcuts-admin"
        {...navigation.linkTo(paths.admin)}
      />
      {canUseAdminDebugTools({ isAdmin: true, platform: runtimeConfig.platform }) && (
        <Shortcut
          icon={Bug}
          title="调试侧栏"
          aria-label={enabled ? '关闭调试侧栏' : '打开调试侧栏'}
          aria-pressed={enabled}
          subtitle={enabled ? '已开启悬浮调试窗' : '进入悬浮调试模式'}
          badge="DEV"
          testId="profile-shortcuts-debug"
          onClick={toggleEnabled}
        />
      )}
    </div>
  );
}

interface ShortcutProps extends ComponentProps<'button'> {
  icon: LucideIcon;
  title: string;
  subtitle: string;
  badge: string;
  testId: string;
}

/** The button holds only the words of its label, and stretches over the card. */
const Shortcut = ({ icon: Icon, subtitle, badge, testId, ...button }: ShortcutProps) => (
  <div className="group bg-surface hover:bg-raised/60 has-aria-pressed:border-accent has-aria-pressed:bg-accent-soft relative rounded-2xl border p-4 transition-colors">
    <div className="flex items-start justify-between">
      <Icon className="text-muted group-has-aria-pressed:text-accent size-5" />
      <span data-testid={`${testId}-badge`} className="tag tag-soft tag-sm">
        {badge}
      </span>
    </div>
    <button
      type="button"
      data-testid={testId}
      {...button}
      className="text-md mt-3 block text-left after:absolute after:inset-0"
    >
      {button.title}
    </button>
    <p className="text-muted truncate text-xs">{subtitle}</p>
  </div>
);

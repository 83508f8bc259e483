import { CircleCheck, type LucideIcon, QrCode, RefreshCw, Unplug } from 'lucide-react';
import type { WechatBinding } from '#core/api/characters.ts';

interface BindingStatus {
  title: string;
  description: string;
  /** Classes of the tile around the icon. */
  tone: string;
  icon: LucideIcon;
}

const neutral = 'bg-raised text-muted';
const danger = 'bg-destructive-soft text-destructive';

const unbound: BindingStatus = {
  title: '微信未接入',
  description: '这个角色还没有连上微信。需要时可以直接拉起新的二维码。',
  tone: neutral,
  icon: QrCode,
};
const lost: BindingStatus = {
  title: '需要重新连接微信',
  description: '当前登录态已经不可用，重新扫码后才能恢复微信链路。',
  tone: danger,
  icon: Unplug,
};
const byStatus = new Map<string | undefined, BindingStatus>([
  [
    'waiting_scan',
    {
      title: '等待重新扫码',
      description: '扫这个码后，这个角色会重新回到你的微信里。',
      tone: 'bg-tone-info/10 text-tone-info',
      icon: QrCode,
    },
  ],
  ['failed', lost],
  ['expired', lost],
  ['disabled', lost],
]);
const byRuntime = new Map<string | undefined, BindingStatus>([
  [
    'online',
    {
      title: '微信在线',
      description: '当前连接正常，可以继续在微信里聊天。',
      tone: 'bg-success-soft text-success',
      icon: CircleCheck,
    },
  ],
  [
    'busy',
    {
      title: '微信重连中',
      description: '正在自动重试恢复连接，请稍等。',
      tone: 'bg-warning-soft text-warning',
      icon: Unplug,
    },
  ],
]);
const offline: BindingStatus = {
  title: '微信离线',
  description: '连接已断开，系统会自动重试。如果长时间未恢复，请重新扫码连接。',
  tone: danger,
  icon: Unplug,
};
const unknown: BindingStatus = {
  title: '微信状态未知',
  description: '可以先刷新状态；如果还是不对，再重新扫码。',
  tone: neutral,
  icon: RefreshCw,
};

/** Tells the user how a character's link to WeChat is: null if there is none, undefined while that isn't known. */
export function describeWechatBindingStatus(binding: WechatBinding | null | undefined): BindingStatus {
  if (binding === null) return unbound;
  if (binding?.status === 'active') return byRuntime.get(binding.runtimeState) ?? offline;
  return byStatus.get(binding?.status) ?? unknown;
}

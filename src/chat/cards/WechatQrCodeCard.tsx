import { useQuery } from '@tanstack/react-query';
import { characterWechatBindingQuery } from '#chat/characterQueries.ts';
import type { WechatQrCard } from '#core/messages/richCards.ts';
import { QrCode } from '#shell/ui/QrCode.tsx';

const statusChips = new Map([
  ['active', { label: '已连接', tone: 'tag-success' }],
  ['expired', { label: '已失效', tone: 'tag-warning' }],
  ['failed', { label: '失败', tone: 'tag-danger' }],
  ['disabled', { label: '已关闭', tone: 'tag-neutral' }],
  ['waiting_scan', { label: '等待扫码', tone: 'tag-info' }],
]);

export const wechatQrStatusChip = (status: string) =>
  statusChips.get(status) ?? { label: '未接入', tone: 'tag-neutral' };

/** The way of a character into the user's WeChat: the code to scan, and then what became of it. */
export function WechatQrCodeCard({ card }: { card: WechatQrCard }) {
  const { data: binding } = useQuery({
    ...characterWechatBindingQuery(card.characterId),
    staleTime: 1500,
    refetchInterval: ({ state }) => ((state.data?.status ?? card.status) === 'waiting_scan' ? 3000 : false),
  });
  const status = binding?.status ?? card.status;
  const code = status === 'waiting_scan' && (binding?.qrcodeScanContent || card.qrcodeScanContent);
  const error = (status === 'failed' || status === 'expired') && (binding?.lastErrorMessage || card.lastErrorMessage);
  const chip = wechatQrStatusChip(status);
  return (
    <section className="bg-surface grid w-[88%] max-w-90 gap-3 rounded-2xl border p-4">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <h3 className="wrap-anywhere">{card.title}</h3>
          <p className="text-2sm text-muted wrap-anywhere">{card.description}</p>
        </div>
        <span className={`tag tag-soft ${chip.tone}`}>{chip.label}</span>
      </div>
      {code && (
        <div className="mx-auto rounded-lg bg-white text-black">
          <QrCode value={code} label="微信二维码" size={176} margin={1} />
        </div>
      )}
      {status === 'active' && <p className="text-success text-2sm">这个角色已经接入微信，可以继续在微信里聊天。</p>}
      {error && <p className="text-destructive text-2sm wrap-anywhere">{error}</p>}
    </section>
  );
}

import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import type { TakeoverFilterState } from './takeoverQueries.ts';

const windows = (noneLabel: string, word: string, minutes: readonly number[]) => [
  { value: '', label: noneLabel },
  ...minutes.map((count) => ({ value: String(count), label: `${count} 分钟${word}` })),
];

const SELECTS = [
  {
    name: 'activeWithinMinutes',
    testId: 'takeover-filter-active',
    label: '最近活跃时间',
    options: windows('全部活跃', '活跃', [1, 5, 10, 30]),
  },
  {
    name: 'channel',
    testId: 'takeover-filter-channel',
    label: '渠道',
    options: labelTable({
      all: '全部渠道',
      app: '平台内部',
      wechat: '微信',
      wechat_personal: '微信私聊',
      wechat_group: '微信群聊',
    }).options,
  },
  {
    name: 'conversationType',
    testId: 'takeover-filter-type',
    label: '会话类型',
    options: labelTable({ all: '全部会话', private: '私聊', group: '群聊' }).options,
  },
  {
    name: 'category',
    testId: 'takeover-filter-category',
    label: '会话类别',
    options: labelTable({ all: '全部类别', im: 'IM 应用', other: '其他类别' }).options,
  },
  {
    name: 'onlineStatus',
    testId: 'takeover-filter-online-status',
    label: '在线状态',
    options: labelTable({ all: '全部在线', online: '在线', offline: '离线' }).options,
  },
  {
    name: 'onlineWithinMinutes',
    testId: 'takeover-filter-online-window',
    label: '在线心跳时间',
    options: windows('默认心跳', '心跳', [1, 5, 10]),
  },
] as const;

interface TakeoverFiltersProps {
  filters: TakeoverFilterState;
  onChange: (key: keyof TakeoverFilterState, value: string) => void;
}

export const TakeoverFilters = ({ filters, onChange }: TakeoverFiltersProps) => (
  <div className="grid grid-cols-2 gap-2">
    {SELECTS.map(({ name, testId, label, options }) => (
      <AdminSelect
        key={name}
        aria-label={label}
        testId={testId}
        options={options}
        value={filters[name]}
        onValueChange={(value) => onChange(name, value)}
        className="w-full"
      />
    ))}
  </div>
);

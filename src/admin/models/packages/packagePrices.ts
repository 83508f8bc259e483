import type { ModelPackage } from '#core/api/admin/modelPackages.ts';

const ratios = new Intl.NumberFormat(undefined, { maximumFractionDigits: 4 });

export const creditLines = (record: ModelPackage): string[] => [
  `输入 ${ratios.format(record.inputTokenCreditRatio)} 额度/token`,
  `输出 ${ratios.format(record.outputTokenCreditRatio)} 额度/token`,
];

/** The multiplier, and how it stands to that of the default package. */
export function multiplierLine(record: ModelPackage, baseline: ModelPackage | undefined): string {
  const line = `价格乘数 x${ratios.format(record.priceMultiplier)}`;
  if (baseline && baseline.id !== record.id && baseline.priceMultiplier > 0) {
    return `${line} · 较默认 x${ratios.format(record.priceMultiplier / baseline.priceMultiplier)}`;
  }
  return record.isDefault ? `${line} · 默认基准` : line;
}

export const baselineNote = (baseline: ModelPackage | undefined): string =>
  baseline
    ? `默认基准： ${creditLines(baseline).join(' · ')} · 乘数 x${ratios.format(baseline.priceMultiplier)}`
    : '还没有默认套餐，当前比例会在设为默认后作为后台对比基准。';

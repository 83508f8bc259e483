import { useStore } from 'zustand';
import { LocaleStore } from '#shell/i18n/localeStore.ts';

const useIsEnglish = () => useStore(LocaleStore, (state) => state.locale === 'en');

const chineseSettings = {
  pageTitle: '模型设置',
  hint: '为你的 Agent 选择模型套餐。可以不配置自己的供应商，直接使用官方预设。',
  modelPackages: 'Agent 模型套餐',
  modelPackagesDesc: '按 Agent 调用场景切换后台预设模型。',
  myProviders: '我的服务商',
  myProvidersDesc: '可选高级配置：自定义 API Key 与服务商地址。',
  noPackage: '默认套餐',
  noProviders: '未配置自定义服务商',
  providerCount: (count: number) => `${count} 个自定义服务商`,
};
const englishSettings: typeof chineseSettings = {
  pageTitle: 'Model Settings',
  hint: 'Choose model packages for your agents. Custom providers are optional.',
  modelPackages: 'Agent Model Packages',
  modelPackagesDesc: 'Switch preset model packages by agent capability.',
  myProviders: 'My Providers',
  myProvidersDesc: 'Optional custom API keys and provider endpoints.',
  noPackage: 'Default package',
  noProviders: 'No custom providers',
  providerCount: (count) => `${count} provider${count > 1 ? 's' : ''}`,
};

export const useModelSettingsCopy = () => (useIsEnglish() ? englishSettings : chineseSettings);

const chinesePackages = {
  pageTitle: 'Agent 模型套餐',
  hint: '为每个 Agent 调用场景选择预设套餐。你可以不配置自己的服务商，直接使用官方套餐。',
  defaultBadge: '默认',
  vipBadge: 'VIP',
  noModel: '此套餐未配置该场景模型',
  loading: '切换中…',
  empty: '后台暂未开放模型套餐。',
};
const englishPackages: typeof chinesePackages = {
  pageTitle: 'Agent Model Packages',
  hint: 'Choose a package for each agent capability. Provider setup is optional.',
  defaultBadge: 'Default',
  vipBadge: 'VIP',
  noModel: 'No model configured for this scene',
  loading: 'Switching…',
  empty: 'No model packages available yet.',
};

export const useModelPackagesCopy = () => (useIsEnglish() ? englishPackages : chinesePackages);

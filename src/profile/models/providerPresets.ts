interface PresetModel {
  id: string;
  name: string;
}

export interface ProviderPreset {
  id: string;
  label: string;
  configType: 'llm' | 'search';
  defaultBaseUrl: string;
  /** The first is the default. */
  models: [PresetModel, ...PresetModel[]];
}

export const PROVIDER_PRESET_GROUPS: { label: string; labelEn: string; providers: ProviderPreset[] }[] = [
  {
    label: '海外服务商',
    labelEn: 'Global Providers',
    providers: [
      {
        id: 'openai',
        label: 'OpenAI',
        configType: 'llm',
        defaultBaseUrl: 'https://api.openai.com/v1',
        models: [
          { id: 'gpt-4o', name: 'GPT-4o' },
          { id: 'gpt-4o-mini', name: 'GPT-4o Mini' },
        ],
      },
      {
        id: 'anthropic',
        label: 'Anthropic',
        configType: 'llm',
        defaultBaseUrl: 'https://api.anthropic.com',
        models: [
          { id: 'claude-sonnet-4-7', name: 'Claude Sonnet 4' },
          { id: 'claude-3-5-haiku-20241022', name: 'Claude 3.5 Haiku' },
        ],
      },
    ],
  },
  {
    label: '国内服务商',
    labelEn: 'China Providers',
    providers: [
      {
        id: 'deepseek',
        label: 'DeepSeek',
        configType: 'llm',
        defaultBaseUrl: 'https://api.deepseek.com/v1',
        models: [
          { id: 'deepseek-v4-flash', name: 'DeepSeek V4 Flash' },
          { id: 'deepseek-v4-pro', name: 'DeepSeek V4 Pro' },
        ],
      },
      {
        id: 'doubao',
        label: '豆包 (字节跳动)',
        configType: 'llm',
        defaultBaseUrl: 'https://ark.cn-beijing.volces.com/api/v3',
        models: [
          { id: 'doubao-1.5-pro-256k', name: '豆包 1.5 Pro 256K' },
          { id: 'doubao-1.5-lite-32k', name: '豆包 1.5 Lite 32K' },
        ],
      },
      {
        id: 'zhipu',
        label: '智谱 AI',
        configType: 'llm',
        defaultBaseUrl: 'https://open.bigmodel.cn/api/paas/v4',
        models: [
          { id: 'glm-4-plus', name: 'GLM-4 Plus' },
          { id: 'glm-4-flash', name: 'GLM-4 Flash' },
        ],
      },
      {
        id: 'qwen',
        label: '通义千问 (阿里)',
        configType: 'llm',
        defaultBaseUrl: 'https://dashscope.aliyuncs.com/compatible-mode/v1',
        models: [
          { id: 'qwen-max', name: 'Qwen Max' },
          { id: 'qwen-plus', name: 'Qwen Plus' },
          { id: 'qwen-turbo', name: 'Qwen Turbo' },
        ],
      },
      {
        id: 'moonshot',
        label: 'Moonshot (月之暗面)',
        configType: 'llm',
        defaultBaseUrl: 'https://api.moonshot.cn/v1',
        models: [
          { id: 'moonshot-v1-auto', name: 'Moonshot V1 Auto' },
          { id: 'moonshot-v1-128k', name: 'Moonshot V1 128K' },
        ],
      },
      {
        id: 'minimax',
        label: 'MiniMax',
        configType: 'llm',
        defaultBaseUrl: 'https://api.minimaxi.com/anthropic',
        models: [
          { id: 'MiniMax-M2.7', name: 'MiniMax-M2.7' },
          { id: 'MiniMax-M2.5', name: 'MiniMax-M2.5' },
        ],
      },
    ],
  },
  {
    label: '聚合平台',
    labelEn: 'Aggregators',
    providers: [
      {
        id: 'openrouter',
        label: 'OpenRouter',
        configType: 'llm',
        defaultBaseUrl: 'https://openrouter.ai/api/v1',
        models: [
          { id: 'openai/gpt-4o', name: 'GPT-4o (via OpenRouter)' },
          { id: 'anthropic/claude-sonnet-4', name: 'Claude Sonnet 4 (via OpenRouter)' },
          { id: 'deepseek/deepseek-chat-v3-0324', name: 'DeepSeek V3 (via OpenRouter)' },
          { id: 'google/gemini-2.5-flash-preview', name: 'Gemini 2.5 Flash (via OpenRouter)' },
        ],
      },
      {
        id: 'siliconflow',
        label: 'SiliconFlow (硅基流动)',
        configType: 'llm',
        defaultBaseUrl: 'https://api.siliconflow.cn/v1',
        models: [
          { id: 'deepseek-ai/DeepSeek-V3', name: 'DeepSeek V3' },
          { id: 'Qwen/Qwen3-30B-A3B', name: 'Qwen3-30B' },
        ],
      },
    ],
  },
  {
    label: '搜索服务商',
    labelEn: 'Search Providers',
    providers: [
      {
        id: 'tavily',
        label: 'Tavily',
        configType: 'search',
        defaultBaseUrl: 'https://api.tavily.com',
        models: [{ id: 'web_search', name: 'Web Search' }],
      },
    ],
  },
];

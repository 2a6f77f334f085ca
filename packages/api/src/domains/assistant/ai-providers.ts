export interface AiProviderOption {
  readonly value: string;
  readonly label: string;
  readonly apiFormat: 'OPENAI_COMPATIBLE' | 'ANTHROPIC_MESSAGES';
  readonly baseUrl: string;
  readonly defaultModel: string;
  readonly models: readonly string[];
  readonly allowCustomBaseUrl?: true;
}

export const DEEPSEEK_PROVIDER: AiProviderOption = {
  value: 'DEEPSEEK',
  label: 'DeepSeek',
  apiFormat: 'OPENAI_COMPATIBLE',
  baseUrl: 'https://api.deepseek.com',
  defaultModel: 'deepseek-v4-flash',
  models: ['deepseek-v4-flash', 'deepseek-v4-pro', 'deepseek-chat', 'deepseek-reasoner'],
};

export const AI_PROVIDER_OPTIONS: readonly AiProviderOption[] = [
  DEEPSEEK_PROVIDER,
  {
    value: 'OPENAI',
    label: 'ChatGPT / OpenAI',
    apiFormat: 'OPENAI_COMPATIBLE',
    baseUrl: 'https://api.openai.com',
    defaultModel: 'gpt-4.1-mini',
    models: ['gpt-4.1-mini', 'gpt-4.1', 'gpt-4o-mini', 'gpt-4o'],
  },
  {
    value: 'XAI',
    label: 'Grok / xAI',
    apiFormat: 'OPENAI_COMPATIBLE',
    baseUrl: 'https://api.x.ai',
    defaultModel: 'grok-3-mini',
    models: ['grok-3-mini', 'grok-3', 'grok-4'],
  },
  {
    value: 'ANTHROPIC',
    label: 'Claude / Anthropic',
    apiFormat: 'ANTHROPIC_MESSAGES',
    baseUrl: 'https://api.anthropic.com',
    defaultModel: 'claude-sonnet-4-5',
    models: ['claude-sonnet-4-5', 'claude-opus-4-1', 'claude-haiku-3-5'],
  },
  {
    value: 'KIMI',
    label: 'Kimi / Moonshot',
    apiFormat: 'OPENAI_COMPATIBLE',
    baseUrl: 'https://api.moonshot.ai',
    defaultModel: 'kimi-k2-0711-preview',
    models: ['kimi-k2-0711-preview', 'moonshot-v1-8k', 'moonshot-v1-32k', 'moonshot-v1-128k'],
  },
  {
    value: 'CUSTOM_OPENAI',
    label: 'Custom OpenAI-compatible',
    apiFormat: 'OPENAI_COMPATIBLE',
    baseUrl: '',
    defaultModel: '',
    models: [],
    allowCustomBaseUrl: true,
  },
];

export const AI_UNLOCK_COPY =
  'Entering a valid AI provider API key unlocks powerful AI features for your store: Daily Store Brief, Menu Profit Coach, Restock Radar, Promo Builder, Customer Winback, Bundle Finder, Pricing Advisor, Cashier Coach, Prep Forecast, and Compliance Scout.';

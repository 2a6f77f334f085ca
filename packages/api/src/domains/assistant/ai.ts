import type { ApiClient } from '../../client';
import { LONG_WORK, mutation, NO_CACHE, operations, type RequestBody, serviceCalls } from '../support';
import { DEEPSEEK_PROVIDER } from './ai-providers';

const INSIGHT_PATHS = {
  dailyBrief: 'api/ai/daily-brief',
  menuProfitCoach: 'api/ai/menu-profit-coach',
  restockRadar: 'api/ai/restock-radar',
  promoBuilder: 'api/ai/promo-builder',
  customerWinback: 'api/ai/customer-winback',
  bundleFinder: 'api/ai/bundle-finder',
  pricingAdvisor: 'api/ai/pricing-advisor',
  cashierCoach: 'api/ai/cashier-coach',
  prepForecast: 'api/ai/prep-forecast',
  complianceScout: 'api/ai/compliance-scout',
} as const;

export type AiInsightTool = keyof typeof INSIGHT_PATHS;

/** The store's own account with an AI provider, and the insights that the service makes with it. */
export function createAiDomain(client: ApiClient) {
  const reads = serviceCalls(client, { domain: 'settings', ...NO_CACHE });
  const writes = serviceCalls(client, { domain: 'settings', ...mutation('updateSettings') });
  const insights = serviceCalls(client, { domain: 'reports', ...LONG_WORK, ...mutation('runReport') });

  const saveProviderSettings = (settings: RequestBody) => writes.post('api/ai/settings', settings);
  function generateInsight(tool: AiInsightTool, body?: RequestBody) {
    if (!Object.hasOwn(INSIGHT_PATHS, tool)) throw new Error('This AI tool is not available.');
    return insights.post(INSIGHT_PATHS[tool], body);
  }
  const insight = (tool: AiInsightTool) => (body?: RequestBody) => generateInsight(tool, body);

  return operations({
    fetchSettings: () => reads.get('api/ai/settings'),
    saveProviderSettings,
    saveDeepSeekApiKey(apiKey: string) {
      const { value: provider, defaultModel: model, baseUrl } = DEEPSEEK_PROVIDER;
      return saveProviderSettings({ provider, model, baseUrl, apiKey });
    },
    testApiKey: () => writes.post('api/ai/settings/test', {}),
    fetchModels: () => reads.get('api/ai/models'),

    generateInsight,
    generateDailyBrief: insight('dailyBrief'),
    generateMenuProfitCoach: insight('menuProfitCoach'),
    generateRestockRadar: insight('restockRadar'),
    generatePromoBuilder: insight('promoBuilder'),
    generateCustomerWinback: insight('customerWinback'),
    generateBundleFinder: insight('bundleFinder'),
    generatePricingAdvisor: insight('pricingAdvisor'),
    generateCashierCoach: insight('cashierCoach'),
    generatePrepForecast: insight('prepForecast'),
    generateComplianceScout: insight('complianceScout'),
  });
}

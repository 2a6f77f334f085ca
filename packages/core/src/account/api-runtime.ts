import { buildSettings } from '../build-settings';

let activeService: 'production' | 'demo' = 'production';

/** The addresses that requests go to. They come from the build settings; only the choice of service changes. */
export const apiRuntimeConfig = {
  get baseUrl(): string {
    return activeService === 'demo' ? apiRuntimeConfig.demoBaseUrl : apiRuntimeConfig.productionBaseUrl;
  },
  get tenantApi(): string {
    return activeService === 'demo' ? apiRuntimeConfig.demoTenantApi : apiRuntimeConfig.productionTenantApi;
  },
  get productionBaseUrl(): string {
    return buildSettings.SERVICE_URL;
  },
  get productionTenantApi(): string {
    return buildSettings.TENANT_REGISTRY_URL;
  },
  get demoBaseUrl(): string {
    return buildSettings.DEMO_SERVICE_URL;
  },
  get demoTenantApi(): string {
    return buildSettings.DEMO_TENANT_REGISTRY_URL;
  },
  /** Empty when there is no web register. */
  get webAppBaseUrl(): string {
    return buildSettings.WEB_APP_URL;
  },
};

const comparable = (address: string): string => address.replace(/\/+$/, '').toLowerCase();

/** A remote demo must never run against the production service. */
export function assertDemoApiRuntimeConfigured(): void {
  const demoBase = comparable(apiRuntimeConfig.demoBaseUrl);
  if (!demoBase || demoBase === comparable(apiRuntimeConfig.productionBaseUrl)) {
    throw new Error('This app build does not have an isolated demo service configured.');
  }
}

export function activateDemoApiRuntime(): void {
  assertDemoApiRuntimeConfigured();
  activeService = 'demo';
}

export function restoreProductionApiRuntime(): void {
  activeService = 'production';
}

import { encoded, Endpoint, type Id, path } from '../../paths';
import {
  LONG_WORK,
  mutation,
  NO_BODY,
  operations,
  orNull,
  type RequestBody,
  type ServiceCalls,
  staffMutation,
} from '../support';
import { configurationReply } from './configuration-row';

export function configurationOperations(api: ServiceCalls) {
  const fetchConfigurationByParameter = async (parameter: string) =>
    configurationReply(await api.get(Endpoint.CONFIGURATION_BY_PARAMETER(parameter)), parameter);

  return operations({
    fetchTaxSetting: () => orNull(() => fetchConfigurationByParameter('Tax')),
    fetchExciseTaxSetting: () => orNull(() => fetchConfigurationByParameter('Excise Tax')),
    fetchConfigurationByParameter,
    fetchConfigurationByParameterAndStore: (parameter: string, storeId: Id) =>
      api.get(path`configuration/getByParameter/${encoded(parameter)}/${storeId}`),
    updateConfiguration: (entry: RequestBody) => api.put('configuration', entry, staffMutation('updateConfiguration')),
    fetchTaxSettingsForStore: (storeId: Id) => api.get(Endpoint.TAX_STORE(storeId)),
    updateTaxSettingsForStore: (storeId: Id, body: RequestBody) => api.put(Endpoint.TAX_STORE(storeId), body),
    fetchClientTypes: () => api.get(Endpoint.CLIENTS_LIST),
    fetchTenantAlias: () => orNull(() => api.get('tenant/alias')),
    updateTenantAlias: (alias: string) => api.patch(path`tenant/alias/${encoded(alias)}`, NO_BODY),

    fetchUnresolvedSecurityAlerts: (storeId: Id) => api.get(Endpoint.SECURITY_ALERTS_UNRESOLVED(storeId)),
    resolveSecurityAlert: (alertId: Id, body: RequestBody) =>
      api.put(Endpoint.SECURITY_ALERTS_RESOLVE(alertId), body, mutation('resolveSecurityAlert')),

    /** A dispensary's register doesn't open without them. */
    fetchCannabisSettingsForStore: (storeId: Id) => api.get(Endpoint.CANNABIS_SETTINGS(storeId), LONG_WORK),
    updateCannabisSettings: (body: { readonly name: string; readonly value: string; readonly storeId: Id }) =>
      api.put(Endpoint.CANNABIS_SETTINGS_UPDATE, body, mutation('updateCannabisSettings')),
    createBiotrackProductSetup: (body: RequestBody) =>
      api.post('product/biotrack/setup', body, mutation('createBiotrackProductSetup')),
    createBiotrackProductSetupBatch: (products: readonly RequestBody[]) =>
      api.post('product/biotrack/setup/batch', { products }, mutation('createBiotrackProductSetupBatch')),
  });
}

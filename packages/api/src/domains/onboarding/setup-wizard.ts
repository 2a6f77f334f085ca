import { isCannabisBusinessType } from '@brivel/core';
import { asRecord, isFiniteNumber } from '@brivel/core/values';
import type { ApiClient } from '../../client';
import { Endpoint } from '../../paths';
import { NO_CACHE, orNull, serviceCalls, type ServiceCalls, staffMutation } from '../support';
import { findFirstStore } from './first-store';

export interface CannabisSetupInput {
  readonly ubi?: string | null;
  readonly licenseNumber?: string | null;
  readonly username?: string | null;
  readonly password?: string | null;
  readonly taxIncluded?: boolean | null;
}

/** Rates and the cash float are texts, as typed. A blank one leaves its setting alone. */
export interface SetupWizardInput {
  readonly storeId?: number | null;
  readonly businessType?: string | null;
  readonly termsAccepted?: boolean;
  readonly taxRate?: string | null;
  readonly exciseTaxRate?: string | null;
  readonly initialCash?: string | null;
  readonly cannabis?: CannabisSetupInput | null;
}

export function isCannabisSetup(businessType: string | null | undefined): boolean {
  return isCannabisBusinessType(businessType);
}

function normalizeNumberText(text: string): string {
  const number = Number(text);
  return Number.isFinite(number) && number >= 0 ? String(number) : '0';
}

function cannabisSettings({ ubi, licenseNumber, username, password, taxIncluded }: CannabisSetupInput) {
  const taxFlag = taxIncluded == null ? null : String(Number(taxIncluded));
  const settings = Object.entries({ ubi, licenseNumber, username, password, taxIncluded: taxFlag });
  return settings.filter(([, value]) => value != null);
}

export function createSetupWizardDomain(client: ApiClient) {
  const workspace = serviceCalls(client, { domain: 'workspace' });

  /** The given store, else the business's first, else null. */
  async function resolveSetupStoreId(storeId?: number | null): Promise<number | null> {
    if (isFiniteNumber(storeId) && storeId > 0) return storeId;
    return (await findFirstStore(workspace))?.id ?? null;
  }

  /** Business-wide without a store. The service replaces the whole record, so its other fields are sent back. */
  async function writeParameter(
    settings: ServiceCalls,
    parameter: string,
    value: string,
    storeId: number | null,
  ): Promise<void> {
    const parameterPath = Endpoint.CONFIGURATION_BY_PARAMETER(parameter) + (storeId === null ? '' : `/${storeId}`);
    const current = asRecord(await orNull(() => settings.get(parameterPath, NO_CACHE)));
    const record = { ...current, parameter, value, ...(storeId !== null && { storeId }) };
    await settings.put('configuration', record, staffMutation('updateConfiguration'));
  }

  async function writeNumber(
    settings: ServiceCalls,
    parameter: string,
    typed: string | null | undefined,
    storeId: number | null,
  ) {
    if (typed?.trim()) await writeParameter(settings, parameter, normalizeNumberText(typed), storeId);
  }

  async function writeStoreSettings(settings: ServiceCalls, input: SetupWizardInput, storeId: number): Promise<void> {
    await writeNumber(settings, 'initialCash', input.initialCash, storeId);
    if (!isCannabisSetup(input.businessType) || !input.cannabis) return;
    for (const [name, value] of cannabisSettings(input.cannabis)) {
      await settings.put(
        Endpoint.CANNABIS_SETTINGS_UPDATE,
        { name, value, storeId },
        staffMutation('updateCannabisSettings'),
      );
    }
  }

  /**
   * One write after the other; the first that fails ends it, and those before it stay. The accepted terms come last:
   * the service takes them for a finished setup, and would never ask again for a tax that was not written.
   */
  async function persistSetupWizard(input: SetupWizardInput): Promise<void> {
    const settings = serviceCalls(client, { domain: 'settings' }).forThisSignIn();
    const storeId = await resolveSetupStoreId(input.storeId);

    await writeNumber(settings, 'Tax', input.taxRate, null);
    if (isCannabisSetup(input.businessType)) await writeNumber(settings, 'Excise Tax', input.exciseTaxRate, null);
    if (storeId !== null) await writeStoreSettings(settings, input, storeId);
    if (input.termsAccepted) await writeParameter(settings, 'terms_and_conditions', '1', storeId);
  }

  return { resolveSetupStoreId, persistSetupWizard };
}

import type {
  RldCatalogReconciliation,
  RldComplianceTypeMapping,
  RldConnectionCheck,
  RldPackageRecord,
  RldProductionReadiness,
} from '@brivel/api';
import type { RldTransitionStatus } from '@brivel/records';

export interface RldConnectionState {
  readonly status: RldTransitionStatus | null;
  readonly loading: boolean;
  readonly statusError: string | null;
  readonly formOpen: boolean;
  readonly actionError: string | null;

  /** In the order in which they were ticked. */
  readonly declaredLicenseTypes: readonly string[];
  readonly licenseNumberText: string;
  readonly licenseSaving: boolean;

  readonly readiness: RldProductionReadiness | null;
  /** It is missing because it couldn't be read. */
  readonly readinessFailed: boolean;
  /** The records that lack a compliance profile. */
  readonly affectedRecords: readonly RldPackageRecord[];
  readonly affectedLoading: boolean;
  readonly affectedError: string | null;
  readonly repairingInventoryId: number | null;
  readonly repairAllProgress: { readonly completed: number; readonly total: number } | null;
  /** By inventory id: why its last repair failed. */
  readonly repairMessages: Readonly<Record<number, string | undefined>>;

  readonly mappings: readonly RldComplianceTypeMapping[];
  readonly savingMappingType: string | null;
  readonly mappingError: string | null;

  /** A refresh, a staging or the cutover runs. */
  readonly actionsBusy: boolean;
  readonly reconciliation: RldCatalogReconciliation | null;
  readonly connectionCheck: RldConnectionCheck | null;
  readonly catalogMenuText: string;
  readonly deferPricing: boolean;
}

export const UNREAD_CONNECTION: RldConnectionState = {
  status: null,
  loading: true,
  statusError: null,
  formOpen: false,
  actionError: null,
  declaredLicenseTypes: [],
  licenseNumberText: '',
  licenseSaving: false,
  readiness: null,
  readinessFailed: false,
  affectedRecords: [],
  affectedLoading: false,
  affectedError: null,
  repairingInventoryId: null,
  repairAllProgress: null,
  repairMessages: {},
  mappings: [],
  savingMappingType: null,
  mappingError: null,
  actionsBusy: false,
  reconciliation: null,
  connectionCheck: null,
  catalogMenuText: '',
  deferPricing: true,
};

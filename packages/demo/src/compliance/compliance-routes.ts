import { emptyList, route, type Route } from '../routes';
import { capabilities, inventorySync, transitionStatus, typeCategories } from './connection';
import { orderCompliance, voidDispense } from './dispense';
import { completeInventorySetup, demoInventory, prepareSale } from './inventory';
import { quotePurchaseLimits } from './limit-quotes';
import { validateMedicalCard, verifyMedicalCard } from './patients';
import { purchaseCost } from './purchase-cost';
import { saveTypeMapping, typeMappings } from './type-mappings';

const STORE = 'cannabis-compliance/stores/{n}';
const ADMIN = 'cannabis-compliance/admin/stores';

/** The regulator connection of a dispensary, played on the device. */
export const complianceRoutes: readonly Route[] = [
  route('GET POST', `${STORE}/products/{n}/purchase-cost`, purchaseCost),
  route('ANY', `${STORE}/capabilities`, capabilities),
  route('ANY', `${STORE}/transition-status`, transitionStatus),

  route('ANY', 'cannabis-compliance/inventory', ({ state }) => ({
    roomType: 'retail',
    inventory: demoInventory(state),
  })),
  route('POST', `${ADMIN}/1/inventory/{n}/prepare-sale`, prepareSale),
  route('POST', `${ADMIN}/{n}/rld/inventory-setup`, completeInventorySetup),
  route('POST', `${ADMIN}/{n}/rld/(inventory-sync|uat-inventory-sync)`, inventorySync),
  route('GET', `${ADMIN}/{n}/rld/compliance-type-mappings`, typeMappings),
  route('PUT', `${ADMIN}/{n}/rld/compliance-type-mappings`, saveTypeMapping),
  route('ANY', '*/type-categories(/status)?', typeCategories),

  route('POST', `${STORE}/purchase-limit-quotes`, quotePurchaseLimits),
  route('POST', `${STORE}/medical-verifications`, verifyMedicalCard),
  route('POST', 'cannabis-compliance/medical-card-validations', validateMedicalCard),
  route('GET', 'cannabis-compliance/orders/tickets', emptyList),
  route('GET', 'cannabis-compliance/orders/lookup', () => {
    throw new Error('Local demo sales do not create DAV2I tickets. Use a connected store to look up a state ticket.');
  }),
  route('POST', 'cannabis-compliance/orders/{n}/void', voidDispense),
  route('ANY', 'cannabis-compliance/orders/{n}/(status|dispense|checkout)', orderCompliance),
];

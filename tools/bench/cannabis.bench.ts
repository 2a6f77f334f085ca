import type { CannabisTicketContext, CartLineItem } from '@brivel/records';
import { calculateCannabisCompliance } from '@brivel/sale-rules';
import { medianMs, type BenchRow } from './measure';

// Records as the regulator sends them, without a ready profile: the slowest kind to judge.
const PACKAGES = [
  { rldProductType: 'Flower', cannabisQuantity: 1, uom: 'g' },
  { rldProductType: 'Concentrate', cannabisQuantity: 0.5, uom: 'g', rldTotalThcMgPerGram: 800 },
  { rldProductType: 'Edible', rldTotalThcMgPerPackage: 10 },
];

const cart = Array.from({ length: 50 }, (_, index): CartLineItem => ({
  lineId: `line-${index}`,
  productId: index + 1,
  categoryId: 1,
  name: `Product ${index}`,
  quantity: 1,
  lineType: 'product',
  unitPrice: 10,
  adultUseUnitPrice: 10,
  medicalUnitPrice: 8,
  productCannabisModel: { rldInventoryId: index + 1, rldMedicalOnly: false, ...PACKAGES[index % PACKAGES.length] },
}));

const ticket: CannabisTicketContext = {
  cart,
  cannabisSaleMode: 'MEDICAL',
  selectedGuest: {
    id: 1,
    displayName: 'Patient',
    loyaltyPoints: null,
    rawGuest: {
      id: 1,
      dateOfBirth: Date.UTC(1990, 0, 1, 12),
      userOtherInfoModel: {
        medicalCardValidationStatus: 'valid',
        medicalBalanceAuthoritative: true,
        medicalUnitsRemaining: 425,
      },
    },
  },
};

export async function rows(): Promise<BenchRow[]> {
  const judge = () => calculateCannabisCompliance(ticket, true);
  // A refused line is skipped, which would flatter the time.
  const [violation] = judge().violations;
  if (violation) throw new Error(violation.message);

  const bareLoop = () => cart.reduce((sum, line) => sum + line.quantity * line.unitPrice, 0);
  return [
    {
      name: 'judge a 50-line cannabis cart',
      value: await medianMs(judge),
      unit: 'ms',
      beside: { name: 'bare loop', value: await medianMs(bareLoop) },
    },
  ];
}

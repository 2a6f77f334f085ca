// No caller in the app.
import { driverLabel, typeLabelOf, type PipelineDriver, type PipelineOrder } from './order-pipeline';

interface ManifestLine {
  readonly quantity?: number | null;
  readonly productName?: string | null;
  readonly productMessage?: string | null;
  readonly orderDetailsVariantModels?:
    | readonly { readonly childVariantName?: string | null; readonly defaultSelected?: boolean | null }[]
    | null;
  readonly orderDetailsAddOnModelList?: readonly { readonly addonName?: string | null }[] | null;
}

export interface DeliveryManifest {
  readonly order: PipelineOrder & { readonly orderDetailsModelList?: readonly ManifestLine[] | null };
  readonly driver?: PipelineDriver | null;
  readonly address?: string | null;
  readonly generatedAt?: Date | number;
}

function itemLines(line: ManifestLine): string[] {
  const variants = (line.orderDetailsVariantModels ?? []).filter((one) => !one.defaultSelected && one.childVariantName);
  const addOns = (line.orderDetailsAddOnModelList ?? []).filter((one) => one.addonName);
  const note = line.productMessage?.trim();
  return [
    `${line.quantity ?? 1}x ${line.productName ?? 'Item'}`,
    ...variants.map((variant) => `  - ${variant.childVariantName}`),
    ...addOns.map((addOn) => `  + ${addOn.addonName}`),
    ...(note ? [`  Note: ${note}`] : []),
  ];
}

/** The paper that travels with a cannabis delivery. */
export function buildDeliveryManifestText({
  order,
  driver,
  address,
  generatedAt = Date.now(),
}: DeliveryManifest): string {
  const items = (order.orderDetailsModelList ?? []).flatMap(itemLines);
  return [
    'BRIVEL DELIVERY MANIFEST',
    '------------------------',
    `Order: #${order.id ?? ''}`,
    `Type: ${typeLabelOf(order) || 'Delivery'}`,
    `Generated: ${new Date(generatedAt).toLocaleString()}`,
    ...(driver ? [`Driver: ${driverLabel(driver)}`] : []),
    ...(address?.trim() ? [`Address: ${address.trim()}`] : []),
    '',
    'Items',
    '-----',
    ...(items.length > 0 ? items : ['No line items on order.']),
    '',
    'Customer signature: __________________',
    'Driver signature: ____________________',
  ].join('\n');
}

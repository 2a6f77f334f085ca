export type PostSalePrinterAction = 'print-receipt' | 'open-drawer' | 'none';

export interface PostSalePrinterRequest {
  readonly autoPrintEnabled: boolean;
  readonly openDrawerEnabled: boolean;
  readonly hasOrderId: boolean;
}

/** A receipt opens the drawer itself, so the drawer is an action of its own only when nothing is printed. */
export function resolvePostSalePrinterAction(request: PostSalePrinterRequest): PostSalePrinterAction {
  if (request.autoPrintEnabled && request.hasOrderId) return 'print-receipt';
  return request.openDrawerEnabled ? 'open-drawer' : 'none';
}

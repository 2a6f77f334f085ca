import { useStore } from '@brivel/core';
import { CannabisGramLimitModal } from '../../regulator';
import { useRegisterFields } from '../sale-register';
import type { OfSale } from '../sale-screen/sale-screen-flow';

export function GramLimitSheet({ sale: { register, gramLimit } }: OfSale) {
  const error = useStore(gramLimit, (state) => state.error);
  const view = useRegisterFields(register, 'latestOrderId', 'operatingStoreId', 'cannabisRoomType');
  return (
    <CannabisGramLimitModal
      error={error}
      orderId={view.latestOrderId}
      storeId={view.operatingStoreId}
      roomType={view.cannabisRoomType}
      onClose={gramLimit.close}
      onRemoveOrReplace={gramLimit.removeOrReplace}
      onDecreaseQuantity={gramLimit.decreaseQuantity}
      onAuthorized={gramLimit.authorized}
    />
  );
}

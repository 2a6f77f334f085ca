import { useStore } from '@brivel/core';
import { useRegisterFields } from '../sale-register';
import type { OfSale } from '../sale-screen/sale-screen-flow';
import { AutomaticBundleConfigureModal } from './automatic-bundle-configure-modal';
import { BundleConfigureModal } from './bundle-configure-modal';

export function BundleSheets({ sale }: OfSale) {
  const isOpen = useStore(sale.register, (view) => view.bundleConfigureModal.visible);
  return isOpen ? <OpenSheet sale={sale} /> : null;
}

function OpenSheet({ sale: { register, bundleSetup } }: OfSale) {
  const {
    bundleConfigureModal: sheet,
    error,
    session,
  } = useRegisterFields(register, 'bundleConfigureModal', 'error', 'session');
  const setup = useStore(bundleSetup, (state) => state);
  const { onDismissBundleConfigure, onConfirmBundleSelections } = register.actions;

  if (sheet.bundle?.dealType === 'AUTOMATIC_QUANTITY') {
    return (
      <AutomaticBundleConfigureModal
        visible={!setup.step}
        bundle={sheet.bundle}
        products={sheet.products}
        submitting={sheet.submitting || setup.checking}
        error={setup.error ?? error}
        onCancel={onDismissBundleConfigure}
        onConfirm={bundleSetup.check}
      />
    );
  }
  return (
    <BundleConfigureModal
      {...sheet}
      isEditing={sheet.editingParentLineId !== null}
      cannabisBusiness={session.businessType.toLowerCase().includes('cannabis')}
      error={error}
      onCancel={onDismissBundleConfigure}
      onConfirm={onConfirmBundleSelections}
    />
  );
}

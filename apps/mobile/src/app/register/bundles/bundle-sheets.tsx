import { useStore } from '@brivel/core';
import { useState } from 'react';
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
    message,
    session,
  } = useRegisterFields(register, 'bundleConfigureModal', 'error', 'message', 'session');
  // A failed quote is told on the register's message line, which the sheet covers.
  const [hasAskedForQuote, setHasAskedForQuote] = useState(false);
  if (sheet.submitting && !hasAskedForQuote) setHasAskedForQuote(true);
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
      error={(hasAskedForQuote ? message : null) ?? error}
      onCancel={onDismissBundleConfigure}
      onConfirm={onConfirmBundleSelections}
    />
  );
}

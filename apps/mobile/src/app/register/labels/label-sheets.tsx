import { useStore } from '@brivel/core';
import { buildCartLineLabelZpl } from '@brivel/printing';
import { useCallback } from 'react';
import { bagWeightOf, CartAllLabelsModal, CartLabelPrintModal, type CartLabelPrintModalProps } from '../../labels';
import type { OfSale } from '../sale-screen/sale-screen-flow';
import { labelSubjectOf } from './labels-flow';

export function LabelSheets({ sale: { register, labels } }: OfSale) {
  const state = useStore(labels, (whole) => whole);
  const { businessType, restaurantName } = useStore(register, (view) => view.session);
  const line = useStore(register, (view) => view.ticketCart.find(({ lineId }) => lineId === state.lineId));
  const subject = labelSubjectOf(state, line ? [line] : []);
  const cannabisModel = subject?.productCannabisModel ?? subject?.productCannabis;
  const bagWeight = line && bagWeightOf(cannabisModel, line.quantity);
  const buildPreviewZpl = useCallback<NonNullable<CartLabelPrintModalProps['buildPreviewZpl']>>(
    (...choices) => subject && buildCartLineLabelZpl(subject, businessType, restaurantName, ...choices),
    [subject, businessType, restaurantName],
  );
  return (
    <>
      {state.allLines && (
        <CartAllLabelsModal
          lines={state.allLines}
          businessType={businessType}
          restaurantName={restaurantName}
          onClose={labels.closeLines}
        />
      )}
      <CartLabelPrintModal
        visible={state.product !== null || state.lineId !== null}
        productName={subject?.name ?? ''}
        // 3.52 g are one bag.
        initialCopies={bagWeight ? 1 : Math.max(1, Math.floor(subject?.quantity ?? 1))}
        cannabisModel={cannabisModel}
        bagWeight={bagWeight}
        initialMode={state.product ? 'configure' : 'quick'}
        previewKind={businessType === 'cannabis' ? 'normal' : 'restaurant'}
        buildPreviewZpl={buildPreviewZpl}
        onSaveWeight={cannabisModel ? labels.saveWeight : undefined}
        onCancel={labels.close}
        onPrint={labels.print}
      />
    </>
  );
}

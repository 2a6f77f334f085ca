import { POS_POLICY_COPY } from '@brivel/sale-rules';
import { Text, TextField } from '@brivel/ui';
import { useEffect } from 'react';
import { useRunningFlow } from '../../common';
import { OptionRow, OrientationChoice, SizeChoice } from '../sheet-parts/choice-rows';
import { describeLabel, isStickerSet, orientationOf } from '../sheet-parts/label-choices';
import { LabelSheet } from '../sheet-parts/label-sheet';
import { PreviewBox } from '../sheet-parts/preview-box';
import { CannabisForm } from './cannabis-form';
import { createLineLabelFlow, type LineLabelInputs } from './line-label-flow';

export interface CartLabelPrintModalProps extends LineLabelInputs {
  readonly productName: string;
}

const STICKERS = [0, 1, 2].map((value) => ({ value, label: `Sticker ${value + 1}/3` }));

/** One product's label. Keep it mounted while it is hidden: it remembers the size and the printer. */
export function CartLabelPrintModal(props: CartLabelPrintModalProps) {
  const { productName, cannabisModel } = props;
  const [flow, state] = useRunningFlow(() => createLineLabelFlow(props));
  useEffect(() => flow.follow(props), [flow, props]);
  const { isBusy } = state;
  const submit = () => void flow.submit();

  const preview = (
    <>
      <PreviewBox preview={state.preview} name={productName || 'cart item'} onRetry={flow.retryPreview} />
      {cannabisModel && isStickerSet(state) ? (
        <>
          <Text>Each copy prints 3 stickers. Apply all 3 to the package.</Text>
          <OptionRow options={STICKERS} value={state.sticker} disabled={isBusy} onChange={flow.chooseSticker} />
        </>
      ) : null}
      <Text variant="label">{describeLabel(state, Boolean(cannabisModel))}</Text>
    </>
  );

  return (
    <LabelSheet
      visible={props.visible}
      title="Print label"
      subtitle={productName || 'Cart item'}
      previewSubtitle={productName || 'Cart item'}
      preview={preview}
      error={state.error}
      isBusy={isBusy}
      closeLabel="Cancel"
      onClose={flow.close}
      printLabel={isBusy ? 'Printing...' : 'Print'}
      canPrint={!isBusy && state.isReady}
      onPrint={submit}
    >
      {cannabisModel ? (
        <CannabisForm flow={flow} state={state} record={cannabisModel} canSaveWeight={Boolean(props.onSaveWeight)} />
      ) : null}
      <TextField
        label={POS_POLICY_COPY.numberOfLabels}
        inputMode="numeric"
        returnKeyType="done"
        selectTextOnFocus
        value={state.copies}
        editable={!isBusy}
        onChangeText={(copies) => flow.edit({ copies })}
        onSubmit={submit}
      />
      <SizeChoice value={state.labelSize} disabled={isBusy} onChange={flow.chooseSize} />
      <OrientationChoice
        value={orientationOf(state)}
        disabled={isBusy || !state.isReady}
        onChange={flow.chooseOrientation}
      />
    </LabelSheet>
  );
}

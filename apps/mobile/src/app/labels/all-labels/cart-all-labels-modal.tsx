import { cartLabelExample } from '@brivel/printing';
import { ChoiceGroup, ListRow, ListSection, Notice, Stack, Text } from '@brivel/ui';
import { useEffect } from 'react';
import { useRunningFlow } from '../../common';
import { OrientationChoice, PrinterRow, SizeChoice } from '../sheet-parts/choice-rows';
import { countOfLabels, describeLabel, isStickerSet, orientationOf } from '../sheet-parts/label-choices';
import { LabelSheet } from '../sheet-parts/label-sheet';
import { PreviewBox } from '../sheet-parts/preview-box';
import { createAllLabelsFlow, isLocked, type AllLabelsInputs } from './all-labels-flow';
import { CannabisChoices } from './cannabis-choices';
import { planLabels, totalOf } from './label-run';

export type CartAllLabelsModalProps = AllLabelsInputs;

const groupings = (example: string | null) =>
  [
    {
      value: 'product',
      label: 'One label per product',
      description: example
        ? `Show the quantity in the name, like ${example}.`
        : 'Show the quantity in each product name.',
    },
    {
      value: 'individual',
      label: 'One label per individual item',
      description: 'Print a separate label for every item in the ticket.',
    },
  ] as const;

/** A label for every line of a ticket or an order. It shows for as long as it is mounted. */
export function CartAllLabelsModal(props: CartAllLabelsModalProps) {
  const [flow, state] = useRunningFlow(() => createAllLabelsFlow(props));
  useEffect(() => flow.follow(props), [flow, props]);
  const { previews, sent, isPrinting } = state;
  const labels = planLabels(state);
  const total = totalOf(labels);
  const isCannabis = labels.some(({ settings }) => settings);
  const disabled = isLocked(state);

  const preview = previews.map(({ name, quantity, preview: picture }, at) => (
    <Stack key={at} gap="xs">
      <PreviewBox preview={picture} name={name} />
      <Text variant="strong">{name}</Text>
      <Text variant="caption" tone="muted">{`${countOfLabels(quantity)} · ${describeLabel(state, isCannabis)}`}</Text>
    </Stack>
  ));

  return (
    <LabelSheet
      visible
      title="Print all labels"
      subtitle="How would you like to label this ticket?"
      previewSubtitle={
        previews.length === 1 && previews[0] ? previews[0].name : `${previews.length} labels in print order`
      }
      preview={preview}
      error={state.error}
      isBusy={isPrinting}
      closeLabel={sent > 0 ? 'Close' : 'Cancel'}
      onClose={flow.close}
      printLabel={isPrinting ? `Printing… ${sent}/${total}` : `Print ${countOfLabels(total)}`}
      canPrint={!disabled && total > 0}
      onPrint={() => void flow.print()}
    >
      {isCannabis && <CannabisChoices flow={flow} state={state} labels={labels} />}
      <PrinterRow status={state.printerStatus} />
      <ChoiceGroup
        aria-label="How would you like to label this ticket?"
        options={groupings(cartLabelExample(state.lines))}
        value={state.grouping}
        disabled={disabled}
        onChange={flow.chooseGrouping}
      />
      <ListSection title={`${countOfLabels(total)} to print`}>
        {labels.map(({ job }, at) => (
          <ListRow
            key={at}
            label={job.name}
            trailing={<Text tone="muted">{countOfLabels(job.quantity)}</Text>}
            selected={at === Math.min(state.selected, labels.length - 1)}
            disabled={disabled}
            onPress={() => flow.select(at)}
          />
        ))}
      </ListSection>
      {isCannabis && isStickerSet(state) && (
        <Notice kind="info" message="Each full label prints 3 stickers. Apply all 3 to the package." />
      )}
      <SizeChoice value={state.labelSize} disabled={disabled} onChange={flow.chooseSize} />
      <OrientationChoice
        value={orientationOf(state)}
        disabled={disabled || !state.isReady}
        onChange={flow.chooseOrientation}
      />
    </LabelSheet>
  );
}

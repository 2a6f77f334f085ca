import { device } from '@brivel/device';
import { centsText } from '@brivel/payments';
import { Sheet, Text } from '@brivel/ui';
import { useState } from 'react';
import { AmountBox } from '../amount-box';
import { SheetButtons } from '../sheet-buttons';

interface DemoCardSheetProps {
  readonly title: string;
  readonly note: string;
  readonly approveLabel: string;
  readonly totalCents: number;
  readonly onApproved: (paymentIntentId: string) => unknown;
  readonly onClose: () => void;
}

/** Stands in for both card sheets in a local demo. No card and no reader is asked. */
export function DemoCardSheet({ title, note, approveLabel, totalCents, onApproved, onClose }: DemoCardSheetProps) {
  // Each press has an id of its own, so a second one would be a second payment.
  const [busy, setBusy] = useState(false);
  async function approve() {
    setBusy(true);
    try {
      await onApproved(`DEMO-CARD-${device.clock.now()}`);
    } catch {
      // The caller shows a failed recording in its own place.
    }
    setBusy(false);
  }

  return (
    <Sheet
      visible
      title={title}
      subtitle={note}
      onClose={onClose}
      closeLabel={null}
      keepOnTapOutside
      footer={
        <SheetButtons
          other={{ label: 'Cancel', onPress: onClose }}
          main={{ label: approveLabel, busy, onPress: () => void approve() }}
          focusMain
        />
      }
    >
      <AmountBox>
        <Text variant="display" align="center" tabular>
          {centsText(totalCents)}
        </Text>
      </AmountBox>
    </Sheet>
  );
}

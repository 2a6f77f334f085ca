import {
  canConfirmTender,
  type CashTender,
  cashTenderMode,
  cashTenderOf,
  dollarText,
  exactCents,
  QUICK_CASH_DOLLARS,
  startingCents,
  withDigit,
  withoutLastDigit,
} from '@brivel/payments';
import { Keypad, OptionButton, Row, Sheet, Stack, Text, useLayout } from '@brivel/ui';
import { useRef, useState } from 'react';
import { AmountBox } from '../amount-box';
import { SheetButtons } from '../sheet-buttons';
import { FigureLine, TypedFigureLine } from './figure-line';

export interface CashPaymentModalProps {
  readonly visible: boolean;
  /** In dollars. */
  readonly totalDue: number;
  /** The tender is the external debit reader. */
  readonly debitReader?: boolean;
  readonly onClose: () => void;
  readonly onConfirm: (tender: CashTender) => void;
}

const WORDS = {
  cash: {
    title: 'Cash payment',
    entered: 'Cash tendered',
    note: 'Enter the amount of cash given by the customer, then submit the payment to confirm the sale.',
    confirm: 'Submit cash payment',
  },
  debit_reader: {
    title: 'Debit Reader',
    entered: 'Reader charged',
    note: 'Enter the amount charged by the external reader. Return the change due in cash, then confirm the sale.',
    confirm: 'Confirm Debit Reader payment',
  },
  free_order: {
    title: 'Complete free order',
    entered: 'Cash tendered',
    note: 'No money is collected. Complete the order to redeem its applied offers.',
    confirm: 'Complete free order',
  },
};

/** Takes the amount that was handed over and shows the change. Its caller records the payment. */
export function CashPaymentModal({ visible, ...props }: CashPaymentModalProps) {
  return visible ? <TenderSheet key={`${props.totalDue}:${props.debitReader === true}`} {...props} /> : null;
}

function TenderSheet({ totalDue, debitReader = false, onClose, onConfirm }: Omit<CashPaymentModalProps, 'visible'>) {
  const mode = cashTenderMode(totalDue, debitReader);
  const [cents, setCents] = useState(() => startingCents(totalDue, mode));
  // The first digit takes the place of the total, which stands there selected, as it does on a keyboard. So does the
  // first bill: nobody hands over the total and a twenty. What a debit reader charged is built up from its start.
  const isUntouched = useRef(true);
  const { isSplit, isShort, height } = useLayout();
  const words = WORDS[mode];
  const tender = cashTenderOf(cents, totalDue);
  const canConfirm = canConfirmTender(cents, totalDue, mode);
  const missing = canConfirm ? 0 : totalDue - cents / 100;

  function change(next: (held: number) => number) {
    isUntouched.current = false;
    setCents(next);
  }

  function press(key: string) {
    const isFirst = isUntouched.current;
    change((held) => (key === 'C' ? 0 : withDigit(isFirst ? 0 : held, Number(key))));
  }

  function addBill(dollars: number) {
    const isFirst = isUntouched.current && mode !== 'debit_reader';
    change((held) => (isFirst ? 0 : held) + dollars * 100);
  }

  function confirm() {
    if (!canConfirm) return;
    onConfirm(tender);
    onClose();
  }

  const quickButtons = [
    <OptionButton key="exact" label="Exact" onPress={() => change(() => exactCents(totalDue))} style={AS_ITS_WORD} />,
    ...QUICK_CASH_DOLLARS.map((dollars) => (
      <OptionButton key={dollars} label={`+$${dollars}`} onPress={() => addBill(dollars)} style={AS_ITS_WORD} />
    )),
  ];
  // On a phone's side only the keys themselves fit beside the figures.
  const areBillsApart = isSplit && isShort;
  const bills = <Row gap="xs">{quickButtons}</Row>;
  // On a small phone the zero must not lie below the edge; the note may.
  const isLow = !isSplit && height < LOW_PHONE;
  const note = (
    <Text variant="caption" tone="muted">
      {words.note}
    </Text>
  );
  const figures = (
    <Stack gap="md" grow={isSplit}>
      <AmountBox>
        <FigureLine label="Total due" value={dollarText(totalDue)} />
        <TypedFigureLine
          label={words.entered}
          cents={cents}
          onChange={(typed) => change(() => typed)}
          onSubmit={confirm}
        />
        <FigureLine
          label="Change due"
          value={dollarText(tender.changeDue)}
          stands={tender.changeDue > 0}
          missing={missing > 0 ? `${dollarText(missing)} missing` : null}
        />
      </AmountBox>
      {areBillsApart && bills}
      {!isLow && note}
    </Stack>
  );
  const keys = (
    <Stack gap="md" grow={isSplit}>
      {!areBillsApart && bills}
      <Keypad
        extraKey="C"
        compact={areBillsApart || isLow}
        onKey={press}
        onBackspace={() => change(withoutLastDigit)}
      />
      {isLow && note}
    </Stack>
  );

  return (
    <Sheet
      visible
      title={words.title}
      width={isSplit ? 'page' : 'form'}
      onClose={onClose}
      closeLabel={null}
      footer={
        <SheetButtons
          other={{ label: 'Cancel', onPress: onClose }}
          main={{ label: words.confirm, disabled: !canConfirm, onPress: confirm }}
        />
      }
    >
      <Stack gap={isSplit ? 'xl' : 'md'} style={isSplit && SIDE_BY_SIDE}>
        {figures}
        {keys}
      </Stack>
    </Sheet>
  );
}

const LOW_PHONE = 740;
/** "+$100" needs more room than "+$5", and a narrow phone has none to spare. */
const AS_ITS_WORD = { flexBasis: 'auto' } as const;
const SIDE_BY_SIDE = { flexDirection: 'row' } as const;

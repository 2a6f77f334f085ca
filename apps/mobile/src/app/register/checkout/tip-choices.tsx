/*
 * Offers a fixed row of tip percentages and reports the one pressed. The caller holds the choice,
 * so a `tipPercent` outside the list, such as 0 or 22, leaves no button selected.
 */
import { OptionButton, Row } from '@brivel/ui';
import { memo } from 'react';

const TIP_PERCENTS = [15, 18, 20, 25];

export interface TipChoicesProps {
  readonly tipPercent: number;
  readonly onTipChange: (percent: number) => void;
}

export const TipChoices = memo(function TipChoices({ tipPercent, onTipChange }: TipChoicesProps) {
  return (
    <Row role="group" aria-label="Tip">
      {TIP_PERCENTS.map((percent) => (
        <OptionButton
          key={percent}
          label={`${percent}%`}
          selected={percent === tipPercent}
          onPress={() => onTipChange(percent)}
        />
      ))}
    </Row>
  );
});

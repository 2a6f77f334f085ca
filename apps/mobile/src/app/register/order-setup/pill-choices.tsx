/*
 * A wrapping row of pills, one for each choice. The ids serve as keys and must be unique; a
 * `selectedId` of null, or one not listed, highlights none.
 */
import { PillButton, Row } from '@brivel/ui';

export interface PillChoicesProps {
  readonly choices: readonly { readonly id: number; readonly label: string }[];
  readonly selectedId: number | null;
  readonly onSelect: (id: number) => unknown;
}

export function PillChoices({ choices, selectedId, onSelect }: PillChoicesProps) {
  return (
    <Row wrap>
      {choices.map(({ id, label }) => (
        <PillButton key={id} label={label} active={id === selectedId} onPress={() => onSelect(id)} />
      ))}
    </Row>
  );
}

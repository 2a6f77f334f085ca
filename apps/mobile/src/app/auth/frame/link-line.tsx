import { LinkButton, Row, Text } from '@brivel/ui';

export interface LinkLineProps {
  readonly text: string;
  readonly link: string;
  readonly onPress: () => void;
  readonly disabled?: boolean;
}

/** A muted sentence that ends in a link. */
export function LinkLine({ text, link, onPress, disabled }: LinkLineProps) {
  return (
    <Row gap="xs" justify="center" wrap>
      <Text tone="muted">{text}</Text>
      <LinkButton label={link} onPress={onPress} disabled={disabled} />
    </Row>
  );
}

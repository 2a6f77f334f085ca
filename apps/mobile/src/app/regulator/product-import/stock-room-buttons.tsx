import type { StockRoom } from '@brivel/records';
import { STOCK_ROOMS } from '@brivel/sale-rules';
import { OptionButton, Row, Stack, Text } from '@brivel/ui';

interface StockRoomButtonsProps {
  readonly title: string;
  readonly room: StockRoom | null;
  /** What a room's button is called aloud. */
  readonly nameOf: (roomLabel: string) => string;
  readonly onChoose: (room: StockRoom) => void;
}

export function StockRoomButtons({ title, room, nameOf, onChoose }: StockRoomButtonsProps) {
  return (
    <Stack gap="sm">
      <Text variant="eyebrow" tone="muted">
        {title}
      </Text>
      <Row>
        {STOCK_ROOMS.map(({ value, label }) => (
          <OptionButton
            key={value}
            label={label}
            aria-label={nameOf(label)}
            selected={value === room}
            onPress={() => onChoose(value)}
          />
        ))}
      </Row>
    </Stack>
  );
}

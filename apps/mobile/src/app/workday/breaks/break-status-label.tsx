import { device } from '@brivel/device';
import { Icon, Row, Text } from '@brivel/ui';
import { useEffect, useState } from 'react';
import { onBreakText } from '../time-clock/time-texts';

const TICK_MS = 30_000;

export function NativeBreakStatusLabel({ startAt }: { readonly startAt?: number | null }) {
  const [now, setNow] = useState(() => device.clock.now());
  useEffect(() => {
    const timer = setInterval(() => setNow(device.clock.now()), TICK_MS);
    return () => clearInterval(timer);
  }, []);

  return (
    <Row>
      <Icon name="coffee" tone="warning" size={20} />
      <Text variant="strong" tabular>
        {onBreakText(startAt, now)}
      </Text>
    </Row>
  );
}

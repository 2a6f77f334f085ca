import type { ReactNode } from 'react';
import { space } from '../look/tokens';
import { Card } from '../surfaces/card';
import { Text } from '../text/text';
import { Screen, type ScreenProps } from './screen';
import { Stack } from './stack';
import { useLayout } from './use-layout';

export interface FormScreenProps extends ScreenProps {
  /** Outside the card: a logo, or the progress of a wizard. */
  readonly above?: ReactNode;
}

/** One card with a title: in the middle of a tablet, and at the top of a phone, where the keyboard leaves it in view. */
export function FormScreen({ title, subtitle, above, children, ...screen }: FormScreenProps) {
  const { isTablet } = useLayout();
  return (
    <Screen width="form" centered={isTablet} {...screen}>
      {above}
      <Card raised style={{ padding: isTablet ? space.xxl : 20, gap: space.lg }}>
        {title ? (
          <Stack gap="xs">
            <Text variant="title">{title}</Text>
            {subtitle ? <Text tone="muted">{subtitle}</Text> : null}
          </Stack>
        ) : null}
        {children}
      </Card>
    </Screen>
  );
}

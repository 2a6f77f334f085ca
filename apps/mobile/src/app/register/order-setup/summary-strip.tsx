import { Badge, Icon, Text, useLayout } from '@brivel/ui';
import type { ComponentProps } from 'react';
import { View } from 'react-native';
import { FinePrint } from '../fine-print';
import { LinkStrip, type LinkStripProps } from '../link-strip';

interface SummaryStripProps extends LinkStripProps {
  readonly title: string;
  readonly main: string;
  /** Stands behind the main words, and is the first to be cut off. */
  readonly more?: string;
  readonly badge?: ComponentProps<typeof Badge>;
}

/** What the open ticket is about in one line, and the way to where that is chosen. */
export function SummaryStrip({ title, main, more = '', badge, ...press }: SummaryStripProps) {
  const { isTablet, isShort } = useLayout();
  return (
    <LinkStrip {...press}>
      <View style={{ flex: 1 }}>
        <FinePrint role="heading" aria-level={2} numberOfLines={1}>
          {title}
        </FinePrint>
        <Text numberOfLines={1}>
          <Text variant="strong">{main}</Text>
          {more}
        </Text>
      </View>
      {badge && <Badge {...badge} />}
      {/* On its side a phone needs the room for the words. */}
      {isTablet && !isShort && <Icon name="chevron-right" tone="muted" size={18} />}
    </LinkStrip>
  );
}

import { Icon, makeStyles, Row, shadowOf, Stack, Text, toneColor, useLayout, useTheme } from '@brivel/ui';
import { View } from 'react-native';

/** Places and sides in hundredths of the collage's height. */
const TILES = [
  { icon: 'restaurant', tone: 'warning', left: 2, top: 24, side: 58, turn: '-11deg' },
  { icon: 'leaf', tone: 'success', left: 118, top: 24, side: 58, turn: '11deg' },
  { icon: 'register', tone: 'primary', left: 52, top: 2, side: 74, turn: '0deg' },
] as const;

function Collage({ height }: { readonly height: number }) {
  const theme = useTheme();
  const styles = useStyles();
  const unit = height / 100;
  return (
    <View aria-hidden style={{ width: 180 * unit, height }}>
      {TILES.map(({ icon, tone, left, top, side, turn }) => {
        const place = { left: left * unit, top: top * unit, width: side * unit, height: side * unit };
        const look = { borderRadius: side * unit * 0.26, backgroundColor: toneColor(theme, tone) };
        return (
          <View key={icon} style={[styles.tile, place, look, { transform: [{ rotate: turn }] }]}>
            <Icon name={icon} tone="onPrimary" size={side * unit * 0.5} />
          </View>
        );
      })}
      <View style={[styles.badge, { left: 64 * unit, top: 68 * unit, width: 50 * unit, height: 26 * unit }]}>
        <Text bold allowFontScaling={false} style={[styles.badgeText, { fontSize: 15 * unit, lineHeight: 20 * unit }]}>
          POS
        </Text>
      </View>
    </View>
  );
}

export function LoginHero() {
  const { isWide } = useLayout();
  const Frame = isWide ? Stack : Row;
  return (
    <Frame gap={isWide ? 'xl' : 'md'}>
      <Collage height={isWide ? 128 : 56} />
      <Stack gap={isWide ? 'sm' : 'none'} grow={!isWide}>
        <Text variant={isWide ? 'display' : 'subheading'} role="none" bold>
          All-In-One POS App
        </Text>
        <Text variant={isWide ? 'body' : 'caption'} tone="muted">
          Create your online store in seconds
        </Text>
      </Stack>
    </Frame>
  );
}

const useStyles = makeStyles((theme) => ({
  tile: { position: 'absolute', alignItems: 'center', justifyContent: 'center', boxShadow: shadowOf(theme, 'resting') },
  badge: {
    position: 'absolute',
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: theme.radiusPill,
    backgroundColor: theme.ink,
  },
  badgeText: { color: theme.bg, letterSpacing: 0.6 },
}));

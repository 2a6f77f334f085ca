import { Text } from '@brivel/ui';
import { StyleSheet, View } from 'react-native';

const COLORS = ['#25533b', '#8c4b2f', '#2f5d73', '#6b4a7a', '#74601c', '#83384a'];

interface GuestAvatarProps {
  readonly guestId: number;
  readonly initials: string;
  readonly size: number;
}

/** Its colour goes by the id, so it stays when the name is mended. */
export function GuestAvatar({ guestId, initials, size }: GuestAvatarProps) {
  const circle = {
    width: size,
    height: size,
    borderRadius: size / 2,
    backgroundColor: COLORS[guestId % COLORS.length],
  };
  return (
    <View aria-hidden style={[styles.avatar, circle]}>
      <Text bold tone="onPrimary" allowFontScaling={false} style={{ fontSize: size * 0.38, lineHeight: size * 0.5 }}>
        {initials}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({ avatar: { alignItems: 'center', justifyContent: 'center' } });

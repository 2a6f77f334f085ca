import { StyleSheet, View } from 'react-native';
import { useTheme } from '../look/theme';
import { toneTint, type Tone } from '../look/tone';
import { Icon } from './icon';
import type { IconName } from './icon-paths';

export interface IconTileProps {
  readonly name: IconName;
  readonly tone?: Tone;
  readonly size?: number;
}

/** An icon on a quiet tint, to lead a row, a card or a message. */
export function IconTile({ name, tone = 'primary', size = 40 }: IconTileProps) {
  const backgroundColor = toneTint(useTheme(), tone);
  return (
    <View style={[styles.tile, { width: size, height: size, borderRadius: size * 0.3, backgroundColor }]}>
      <Icon name={name} tone={tone} size={Math.round(size * 0.55)} />
    </View>
  );
}

const styles = StyleSheet.create({ tile: { alignItems: 'center', justifyContent: 'center' } });

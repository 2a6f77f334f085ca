import { useState } from 'react';
import { Image, StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';
import { Text } from '../text/text';
import { initialsOf, useNameTint } from './avatar';

export interface PictureProps {
  /** Gives the initials and their tint. */
  readonly name: string;
  readonly uri?: string | null;
  /** Without a width it is as wide as its parent and has square corners. */
  readonly width?: number;
  readonly height: number;
  readonly style?: StyleProp<ViewStyle>;
}

/**
 * A photo beside the name of what it shows. While it loads, when it can't be had and when there is none, initials stand
 * on a quiet tint.
 */
export function Picture({ name, uri, width, height, style }: PictureProps) {
  const { backgroundColor, color } = useNameTint(name);
  // With its address, so that a new one is tried afresh.
  const [outcome, setOutcome] = useState<{ readonly uri: string; readonly loaded: boolean } | null>(null);
  const loaded = outcome && outcome.uri === uri ? outcome.loaded : null;
  const fontSize = Math.min(44, Math.max(14, Math.round(height * 0.32)));
  const borderRadius = width && Math.min(14, width / 4);

  return (
    <View aria-hidden style={[styles.frame, { width, height, borderRadius, backgroundColor }, style]}>
      {!loaded && (
        <Text bold allowFontScaling={false} style={{ color, fontSize, lineHeight: fontSize * 1.3, letterSpacing: 0.8 }}>
          {initialsOf(name)}
        </Text>
      )}
      {uri && loaded !== false ? (
        <Image
          source={{ uri }}
          resizeMode="cover"
          // A camera's photo is scaled down as it is read, or a screenful of them fills Android's memory.
          resizeMethod="resize"
          onLoad={() => setOutcome({ uri, loaded: true })}
          onError={() => setOutcome({ uri, loaded: false })}
          style={StyleSheet.absoluteFill}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({ frame: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' } });

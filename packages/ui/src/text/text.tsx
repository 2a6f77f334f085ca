import { createContext, useContext } from 'react';
import { PixelRatio, StyleSheet, Text as NativeText, type TextProps as NativeTextProps } from 'react-native';
import { makeStyles } from '../look/theme';
import { textGrowth, typeScale, type TextVariant } from '../look/tokens';
import { toneColor, type Tone } from '../look/tone';

export interface TextProps extends NativeTextProps {
  readonly variant?: TextVariant;
  readonly tone?: Tone;
  readonly align?: 'left' | 'center' | 'right';
  readonly bold?: boolean;
  /** Figures of equal width, so that columns line up and a changing number stands still. */
  readonly tabular?: boolean;
}

const HEADING_LEVELS: Partial<Record<TextVariant, number>> = { title: 1, heading: 2, subheading: 3 };

const InsideText = createContext(false);

const styles = StyleSheet.create({
  ...typeScale,
  left: { textAlign: 'left' },
  center: { textAlign: 'center' },
  right: { textAlign: 'right' },
  bold: { fontWeight: '700' },
  tabular: { fontVariant: ['tabular-nums'] },
});

// From a sheet, because a browser's views work out a loose style anew at every draw.
const useToneStyles = makeStyles((theme) => {
  const inTone = (tone: Tone) => ({ color: toneColor(theme, tone) });
  return {
    default: inTone('default'),
    muted: inTone('muted'),
    primary: inTone('primary'),
    success: inTone('success'),
    warning: inTone('warning'),
    danger: inTone('danger'),
    onPrimary: inTone('onPrimary'),
  };
});

/** Inside another text it keeps that text's size and tone unless given its own. */
export function Text({ variant, tone, align, bold, tabular, style, children, ...props }: TextProps) {
  const tones = useToneStyles();
  const nested = useContext(InsideText);
  const ownVariant = variant ?? (nested ? undefined : 'body');
  const ownTone = tone ?? (nested ? undefined : 'default');
  const look = [
    ownVariant && styles[ownVariant],
    ownTone && tones[ownTone],
    align && styles[align],
    bold && styles.bold,
    tabular && styles.tabular,
    style,
  ];
  const level = variant && !props.role ? HEADING_LEVELS[variant] : undefined;
  return (
    <NativeText
      role={level ? 'heading' : undefined}
      aria-level={level}
      maxFontSizeMultiplier={nested ? undefined : textGrowth.most}
      {...props}
      // Android limits the letters' growth, but not that of a given line height. Hundreds of texts don't watch for a
      // change: it shows when they are next drawn.
      style={
        PixelRatio.getFontScale() > textGrowth.most ? { ...StyleSheet.flatten(look), lineHeight: undefined } : look
      }
    >
      {typeof children === 'string' ? children : <InsideText value>{children}</InsideText>}
    </NativeText>
  );
}

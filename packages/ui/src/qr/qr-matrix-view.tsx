/*
 * Draws a QR matrix as one SVG path on a light ground. The path is written in units of one module
 * and shifted by the quiet border, and the viewBox scales those units to the size on screen.
 */
import { lightNativeTheme } from '@brivel/core';
import { useMemo } from 'react';
import { View } from 'react-native';
import { Path, Svg } from 'react-native-svg';
import { makeStyles, useDeviceTheme } from '../look/theme';
import { space } from '../look/tokens';
import type { QrMatrix } from './penalty';

/**
 * The matrix brings no border of its own, so this margin is added on all four sides.
 */
const QUIET_MODULES = 4;
const MODULE_SIZE = 4;

/** One path for all dark modules: 1,700 views would be slow, and seams would show between them. */
function darkModules(matrix: QrMatrix): string {
  // The module at 0, 0 becomes "M4 4h1v1h-1z".
  const square = (column: number, row: number) => `M${column + QUIET_MODULES} ${row + QUIET_MODULES}h1v1h-1z`;
  return matrix
    .map((modules, row) => modules.map((dark, column) => (dark ? square(column, row) : '')).join(''))
    .join('');
}

/** Dark on light in every theme, since many scanners read nothing else. */
export function QrMatrixView({ matrix }: { readonly matrix: QrMatrix }) {
  const styles = useStyles();
  // Rebuilt whenever the matrix is another object, even one with equal contents.
  const path = useMemo(() => darkModules(matrix), [matrix]);
  // Version 1 has 21 modules, so 29 units and a width of 116.
  const side = matrix.length + 2 * QUIET_MODULES;
  return (
    <View accessible role="img" aria-label="QR code" style={styles.frame}>
      <Svg width={side * MODULE_SIZE} height={side * MODULE_SIZE} viewBox={`0 0 ${side} ${side}`}>
        <Path d={path} fill={lightNativeTheme.ink} />
      </Svg>
    </View>
  );
}

const useStyles = makeStyles(
  (theme) => ({
    frame: {
      alignSelf: 'center',
      padding: space.sm,
      borderRadius: theme.radiusMd,
      borderWidth: 1,
      borderColor: theme.border,
      backgroundColor: lightNativeTheme.surface,
    },
  }),
  useDeviceTheme,
);

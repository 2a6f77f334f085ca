import { BusyState, Button, EmptyState, makeStyles, space } from '@brivel/ui';
import { useState, type ReactNode } from 'react';
import { View } from 'react-native';
import { LabelImage } from './label-image';
import type { LabelPreview } from './label-preview';

interface PreviewBoxProps {
  readonly preview: LabelPreview;
  readonly name: string;
  readonly onRetry?: () => void;
}

/** As high while it waits as when it shows the label, so that nothing below it moves. */
export function PreviewBox({ preview, name, onRetry }: PreviewBoxProps) {
  const styles = useStyles();
  return (
    <View style={styles.box}>
      {preview.status === 'loading' && <BusyState message="Rendering the exact printer label…" />}
      {preview.status === 'drawn' && (
        <Picture isTurned={preview.isTurned}>
          <LabelImage uri={preview.uri} aria-label={`Print preview for ${name}`} />
        </Picture>
      )}
      {preview.status === 'failed' && (
        <EmptyState title="Preview unavailable" message={preview.error}>
          {onRetry && <Button label="Try again" variant="secondary" onPress={onRetry} />}
        </EmptyState>
      )}
    </View>
  );
}

/** A label that leaves the printer sideways is shown the way it is read. */
function Picture({ isTurned, children }: { readonly isTurned: boolean; readonly children: ReactNode }) {
  const styles = useStyles();
  const [width, setWidth] = useState(0);
  return (
    <View style={styles.picture} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width - 2 * space.md)}>
      <View
        style={isTurned ? { width: PICTURE_HEIGHT, height: width, transform: [{ rotate: '90deg' }] } : styles.upright}
      >
        {children}
      </View>
    </View>
  );
}

const HEIGHT = 280;
const PICTURE_HEIGHT = HEIGHT - 2 * space.md;

const useStyles = makeStyles((theme) => ({
  box: { minHeight: HEIGHT, borderRadius: theme.radiusXl, backgroundColor: theme.surfaceAlt },
  picture: { height: HEIGHT, padding: space.md, alignItems: 'center', justifyContent: 'center' },
  upright: { width: '100%', height: '100%' },
}));

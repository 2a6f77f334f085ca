import { BusyState, Button, EmptyState, makeStyles, space } from '@brivel/ui';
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
        <View style={styles.picture}>
          <LabelImage uri={preview.uri} aria-label={`Print preview for ${name}`} />
        </View>
      )}
      {preview.status === 'failed' && (
        <EmptyState title="Preview unavailable" message={preview.error}>
          {onRetry && <Button label="Try again" variant="secondary" onPress={onRetry} />}
        </EmptyState>
      )}
    </View>
  );
}

const HEIGHT = 280;

const useStyles = makeStyles((theme) => ({
  box: { minHeight: HEIGHT, borderRadius: theme.radiusXl, backgroundColor: theme.surfaceAlt },
  picture: { height: HEIGHT, padding: space.md },
}));

/*
 * Draws the paper as a scaled picture and lays a captioned box on it for each block. Printer dots
 * become percentages of the paper, so the picture keeps its proportions at whatever width the
 * screen gives it.
 */
import { numberOr } from '@brivel/core/values';
import type { PrinterProfile, PrintTemplateBlock } from '@brivel/printing';
import { makeStyles, Text } from '@brivel/ui';
import { View } from 'react-native';
import { captionOf } from './block-edits';

/**
 * Turns a distance in dots into a percentage of the paper's side: 192 of 576 dots gives about
 * 33.3%. The 0 covers a draft value that is no number. The paper's own measures have no such
 * fallback, so `whole` must be above zero.
 */
const share = (dots: number, whole: number) => `${(numberOr(dots, 0) / whole) * 100}%` as const;

interface LayoutGuideProps {
  readonly profile: PrinterProfile;
  readonly blocks: readonly PrintTemplateBlock[];
}

export function LayoutGuide({ profile: { widthDots, heightDots }, blocks }: LayoutGuideProps) {
  const styles = useStyles();
  return (
    <View
      accessible
      role="img"
      aria-label="Printable bounds layout guide"
      style={[styles.paper, { aspectRatio: widthDots / heightDots }]}
    >
      {blocks.map((block) => {
        // Horizontal values are measured against the width and vertical ones against the height;
        // mixing them would shift the boxes on paper that isn't square.
        const place = {
          left: share(block.x, widthDots),
          top: share(block.y, heightDots),
          width: share(block.width, widthDots),
          height: share(block.height, heightDots),
        };
        return (
          <View key={block.id} style={[styles.block, place]}>
            <Text variant="caption" tone="primary" numberOfLines={1}>
              {captionOf(block)}
            </Text>
          </View>
        );
      })}
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  paper: {
    width: '100%',
    maxWidth: 400,
    overflow: 'hidden',
    borderRadius: theme.radiusMd,
    borderWidth: 1,
    borderColor: theme.border,
    backgroundColor: theme.bg,
  },
  block: {
    position: 'absolute',
    overflow: 'hidden',
    justifyContent: 'center',
    paddingHorizontal: 2,
    borderWidth: 1,
    borderColor: theme.primary,
    backgroundColor: theme.accentLight,
  },
}));

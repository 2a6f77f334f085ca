import { formatCatalogAddedDate } from '@brivel/catalog';
import { useStore, withOpacity } from '@brivel/core';
import { getAvailabilityBadge } from '@brivel/sale-rules';
import { Avatar, Badge, IconButton, makeStyles, space, Text, Tick, Tile, Touchable } from '@brivel/ui';
import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { BrowserFlow } from './browser-flow';
import type { ProductBrowserItem } from './browser-props';
import { CardPrice } from './card-price';
import { priceLabelOf, regulatorLinesOf, stockLineOf } from './card-words';

export interface ProductCardProps {
  readonly flow: BrowserFlow;
  readonly product: ProductBrowserItem;
  /** A tile for a menu; a card for the many facts of cannabis; a line where the most products must fit. */
  readonly look: 'tile' | 'card' | 'line';
  readonly bulkMode: boolean;
  readonly showsAddedDate: boolean;
  /** Said of a product that names no station of its own. */
  readonly defaultStation: string;
}

export const ProductCard = memo(function ProductCard(props: ProductCardProps) {
  const { flow, product, look, bulkMode, showsAddedDate, defaultStation } = props;
  const styles = useStyles();
  const isSelected = useStore(flow, (state) => state.selection.has(product.id));
  const unavailability = getAvailabilityBadge(product);
  const isOff = unavailability !== null && !bulkMode;
  const press = () => flow.press(product);
  const openActions = () => flow.openActions(product);
  const added = showsAddedDate ? formatCatalogAddedDate(product.createdDate) : null;
  const price = <CardPrice label={priceLabelOf(product)} />;

  const badges = (
    <>
      {product.medicalOnly && <Badge label="Medical only" tone="primary" />}
      {unavailability && <Badge label={unavailability} tone="danger" />}
    </>
  );
  const addedLine = added && <Text tone="primary" style={styles.fact}>{`Added to Brivel ${added}`}</Text>;
  const selectionWord = bulkMode && (
    <Text variant="label" tone={isSelected ? 'primary' : 'muted'}>
      {isSelected ? 'Selected' : 'Tap to select'}
    </Text>
  );
  const actionsButton = !bulkMode && look !== 'line' && (
    <Touchable aria-label={`Actions for ${product.name}`} hitSlop={8} onPress={openActions} style={styles.actions}>
      <Text tone="muted" style={styles.actionsWord}>
        Actions
      </Text>
    </Touchable>
  );

  if (look === 'tile') {
    return (
      <Tile
        label={product.name}
        value={price}
        badges={
          <>
            {badges}
            {selectionWord}
          </>
        }
        unavailable={isOff}
        checked={bulkMode ? isSelected : undefined}
        onPress={press}
        onLongPress={openActions}
        action={actionsButton}
      >
        {addedLine}
        <Facts product={product} defaultStation={defaultStation} />
      </Tile>
    );
  }

  const isLine = look === 'line';
  const tone = isOff ? 'muted' : 'default';
  const mark = bulkMode ? <Tick checked={isSelected} /> : null;
  return (
    <View style={styles.holder}>
      <Touchable
        role={bulkMode ? 'checkbox' : 'button'}
        aria-checked={bulkMode ? isSelected : undefined}
        disabled={isOff}
        onPress={press}
        onLongPress={openActions}
        style={[
          styles.frame,
          isLine ? [styles.line, !bulkMode && styles.beforeButton] : styles.card,
          isSelected && styles.selected,
        ]}
        hoverStyle={isSelected ? styles.selected : styles.hovered}
        pressStyle={styles.selected}
        disabledStyle={styles.off}
      >
        {isLine ? (
          <>
            {mark}
            <View style={styles.words}>
              <View style={styles.wrapping}>
                <Text variant="strong" tone={tone} style={styles.shrinking}>
                  {product.name}
                </Text>
                {badges}
              </View>
              {addedLine}
              <Text tone="muted" style={styles.fact}>
                {stockLineOf(product)}
              </Text>
            </View>
            <View style={styles.priceColumn}>
              <Text bold tabular align="right" tone={tone} numberOfLines={2}>
                {price}
              </Text>
              {selectionWord}
            </View>
          </>
        ) : (
          <>
            <View style={styles.title}>
              <View style={[styles.mark, isOff && styles.faded]}>{mark ?? <Avatar square name={product.name} />}</View>
              <Text variant="strong" tone={tone} numberOfLines={2} style={[styles.words, styles.name]}>
                {product.name}
              </Text>
            </View>
            <View>
              {addedLine}
              <Facts product={product} defaultStation={defaultStation} />
            </View>
            <View style={[styles.wrapping, styles.foot, !bulkMode && styles.beforeWord]}>
              <Text bold tabular tone={tone} numberOfLines={2} style={styles.price}>
                {price}
              </Text>
              {badges}
              {selectionWord && <View style={styles.atEnd}>{selectionWord}</View>}
            </View>
          </>
        )}
      </Touchable>
      {/* A disabled control hears no long press either. */}
      {isOff && <Pressable aria-hidden tabIndex={-1} onLongPress={openActions} style={styles.cover} />}
      {/* Beside the card, not inside it: a button in a button is out of a screen reader's reach. */}
      {!bulkMode && (
        <View style={isLine ? styles.lineEnd : styles.cardCorner}>
          {actionsButton || (
            <IconButton icon="more" tone="muted" label={`Actions for ${product.name}`} onPress={openActions} />
          )}
        </View>
      )}
    </View>
  );
});

/** A line that is too long breaks between its facts, not between a fact's name and its value. */
const unbrokenFacts = (line: string) => line.replaceAll(': ', ':\u00a0');

function Facts({ product, defaultStation }: Pick<ProductCardProps, 'product' | 'defaultStation'>) {
  const styles = useStyles();
  const regulatorLines = regulatorLinesOf(product);
  return (
    <>
      {product.description ? (
        <Text tone="muted" numberOfLines={2} style={styles.fact}>
          {product.description}
        </Text>
      ) : null}
      {regulatorLines.map((line) => {
        const isWeight = line.startsWith('Package Weight:');
        return (
          <Text key={line} bold={isWeight} tone={isWeight ? 'default' : 'muted'} style={styles.fact}>
            {unbrokenFacts(line)}
          </Text>
        );
      })}
      {regulatorLines.length === 0 && (
        <Text tone="muted" numberOfLines={1} style={[styles.fact, styles.station]}>
          {product.prepStation || defaultStation}
        </Text>
      )}
    </>
  );
}

const useStyles = makeStyles((theme) => ({
  holder: { flexGrow: 1 },
  frame: {
    flexGrow: 1,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: theme.borderLight,
    backgroundColor: theme.surface,
  },
  card: { gap: space.sm, padding: space.md },
  line: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: 14,
    paddingVertical: space.sm,
  },
  selected: { borderColor: theme.primary, backgroundColor: theme.accentLight, boxShadow: `0 0 0 1px ${theme.primary}` },
  hovered: { borderColor: theme.brandBorderStrong },
  off: { borderColor: withOpacity(theme.danger, 0.35), backgroundColor: theme.bg },
  faded: { opacity: 0.45 },
  cover: { ...StyleSheet.absoluteFillObject, cursor: 'auto' },
  title: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  mark: { width: 40, height: 40, alignItems: 'center', justifyContent: 'center' },
  name: { lineHeight: 20 },
  words: { flex: 1 },
  shrinking: { flexShrink: 1 },
  wrapping: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: space.sm, rowGap: 2 },
  fact: { fontSize: 13, lineHeight: 18 },
  station: { fontSize: 12 },
  foot: { minHeight: 24, marginTop: 'auto' },
  price: { flexShrink: 1, fontSize: 17 },
  priceColumn: { maxWidth: '36%', alignItems: 'flex-end' },
  atEnd: { marginLeft: 'auto' },
  beforeButton: { paddingRight: 56 },
  beforeWord: { paddingRight: 60 },
  lineEnd: { position: 'absolute', top: 0, right: space.xs, bottom: 0, justifyContent: 'center' },
  cardCorner: { position: 'absolute', right: space.xs, bottom: 7 },
  actions: { height: 36, justifyContent: 'center', paddingHorizontal: 10, borderRadius: 11 },
  actionsWord: { fontSize: 13, lineHeight: 18, fontWeight: '600' },
}));

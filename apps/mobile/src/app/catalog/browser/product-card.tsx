import { formatCatalogAddedDate } from '@brivel/catalog';
import { useStore, withOpacity } from '@brivel/core';
import { getAvailabilityBadge } from '@brivel/sale-rules';
import {
  Avatar,
  Badge,
  IconButton,
  isDarkTheme,
  makeStyles,
  Picture,
  shadowOf,
  space,
  Text,
  Tick,
  Touchable,
} from '@brivel/ui';
import { memo, type ReactNode } from 'react';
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
  const { flow, product, look, bulkMode, showsAddedDate } = props;
  const styles = useStyles();
  const isSelected = useStore(flow, (state) => state.selection.has(product.id));
  const unavailability = getAvailabilityBadge(product);
  const isOff = unavailability !== null && !bulkMode;
  const openActions = () => flow.openActions(product);
  const added = showsAddedDate ? formatCatalogAddedDate(product.createdDate) : null;
  const Face = FACES[look];

  return (
    <View style={styles.holder}>
      <Touchable
        role={bulkMode ? 'checkbox' : 'button'}
        aria-checked={bulkMode ? isSelected : undefined}
        disabled={isOff}
        onPress={() => flow.press(product)}
        onLongPress={openActions}
        style={[
          styles.frame,
          styles[look],
          look === 'line' && !bulkMode && styles.beforeButton,
          isSelected && styles.selected,
        ]}
        hoverStyle={isSelected ? styles.selected : styles.hovered}
        pressStyle={styles.selected}
        disabledStyle={styles.off}
      >
        <Face
          {...props}
          isOff={isOff}
          tone={isOff ? 'muted' : 'default'}
          mark={bulkMode ? <Tick checked={isSelected} /> : null}
          price={<CardPrice label={priceLabelOf(product)} />}
          badges={
            <>
              {product.medicalOnly && <Badge label="Medical only" tone="primary" />}
              {unavailability && <Badge label={unavailability} tone="danger" />}
            </>
          }
          addedLine={added && <Text tone="primary" style={styles.fact}>{`Added to Brivel ${added}`}</Text>}
          selectionWord={
            bulkMode && (
              <Text variant="label" tone={isSelected ? 'primary' : 'muted'}>
                {isSelected ? 'Selected' : 'Tap to select'}
              </Text>
            )
          }
        />
      </Touchable>
      {/* A disabled control hears no long press either. */}
      {isOff && <Pressable aria-hidden tabIndex={-1} onLongPress={openActions} style={styles.cover} />}
      {/* Beside the card, not inside it: a button in a button is out of a screen reader's reach. */}
      {!bulkMode && (
        <View style={styles[`${look}Actions`]}>
          {look === 'line' ? (
            <IconButton icon="more" tone="muted" label={`Actions for ${product.name}`} onPress={openActions} />
          ) : (
            <Touchable
              aria-label={`Actions for ${product.name}`}
              hitSlop={8}
              onPress={openActions}
              style={styles.actions}
            >
              <Text tone="muted" style={styles.actionsWord}>
                Actions
              </Text>
            </Touchable>
          )}
        </View>
      )}
    </View>
  );
});

interface FaceProps extends Pick<ProductCardProps, 'product' | 'bulkMode' | 'defaultStation'> {
  readonly isOff: boolean;
  readonly tone: 'muted' | 'default';
  /** Whether it is selected. */
  readonly mark: ReactNode;
  readonly price: ReactNode;
  readonly badges: ReactNode;
  readonly addedLine: ReactNode;
  readonly selectionWord: ReactNode;
}

function TileFace({ product, isOff, tone, mark, price, badges, addedLine, selectionWord, defaultStation }: FaceProps) {
  const styles = useStyles();
  return (
    <>
      <Picture name={product.name} height={TILE_PICTURE_HEIGHT} style={isOff && styles.faded} />
      {mark && <View style={styles.tileMark}>{mark}</View>}
      <View style={styles.tileWords}>
        <Text variant="strong" tone={tone} numberOfLines={2} style={styles.name}>
          {product.name}
        </Text>
        {addedLine}
        <Facts product={product} defaultStation={defaultStation} />
        <View style={[styles.foot, styles.tileFoot]}>
          <Text bold tabular tone={tone} numberOfLines={2} style={styles.shrinking}>
            {price}
          </Text>
          {badges}
          {selectionWord}
        </View>
      </View>
    </>
  );
}

function CardFace(props: FaceProps) {
  const { product, bulkMode, isOff, tone, mark, price, badges, addedLine, selectionWord, defaultStation } = props;
  const styles = useStyles();
  return (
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
  );
}

function LineFace({ product, tone, mark, price, badges, addedLine, selectionWord }: FaceProps) {
  const styles = useStyles();
  return (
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
  );
}

const TILE_PICTURE_HEIGHT = 64;
const FACES = { tile: TileFace, card: CardFace, line: LineFace };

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
  tile: { overflow: 'hidden', boxShadow: isDarkTheme(theme) ? undefined : shadowOf(theme, 'resting') },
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
  off: { borderColor: withOpacity(theme.danger, 0.35), backgroundColor: theme.bg, boxShadow: 'none' },
  faded: { opacity: 0.45 },
  cover: { ...StyleSheet.absoluteFillObject, cursor: 'auto' },
  tileMark: { position: 'absolute', top: 10, left: 10, borderRadius: 7, backgroundColor: theme.surface },
  tileWords: { flexGrow: 1, gap: 2, paddingHorizontal: space.md, paddingVertical: 10 },
  tileFoot: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.xs,
  },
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
  tileActions: { position: 'absolute', top: 2, right: 2 },
  lineActions: { position: 'absolute', top: 0, right: space.xs, bottom: 0, justifyContent: 'center' },
  cardActions: { position: 'absolute', right: space.xs, bottom: 7 },
  actions: { height: 36, justifyContent: 'center', paddingHorizontal: 10, borderRadius: 11 },
  actionsWord: { fontSize: 13, lineHeight: 18, fontWeight: '600' },
}));

import { useId, useState, type ReactNode } from 'react';
import { View } from 'react-native';
import { Tick } from '../controls/tick';
import { Touchable } from '../controls/touchable';
import { EmptyState } from '../feedback/states';
import { Icon } from '../icons/icon';
import { VirtualList } from '../lists/virtual-list';
import { makeStyles } from '../look/theme';
import { sizes, space } from '../look/tokens';
import { Sheet } from '../overlays/sheet';
import { Labelled } from '../text/labelled';
import { Text } from '../text/text';
import { describedBy, FieldFrame, useInputBoxStyles, type FieldWords } from './field-frame';
import { SearchField } from './search-field';

export interface SelectOption<Value> {
  readonly value: Value;
  readonly label: string;
  readonly description?: string;
  readonly disabled?: boolean;
}

export interface SelectProps<Value> extends FieldWords {
  readonly options: readonly SelectOption<Value>[];
  readonly value: Value | null | undefined;
  /** Not called for the option that is chosen already. */
  readonly onChange: (value: Value) => void;
  readonly placeholder?: string;
  /** Of the sheet; the label unless given. */
  readonly title?: string;
  readonly emptyText?: string;
  readonly disabled?: boolean;
}

/** Beyond this many, the options can be searched. */
const MOST_WITHOUT_SEARCH = 8;

/** One of many, chosen in a sheet. For two to four, a `Segmented` or a `ChoiceGroup` saves a tap. */
export function Select<Value extends string | number>({
  options,
  value,
  onChange,
  placeholder = 'Choose…',
  title,
  emptyText = 'Nothing to choose from',
  disabled,
  ...words
}: SelectProps<Value>) {
  const styles = useStyles();
  const box = useInputBoxStyles();
  const noteId = useId();
  const [open, setOpen] = useState(false);
  if (open && disabled) setOpen(false);
  const chosen = options.find((option) => option.value === value);
  const isMany = options.length > MOST_WITHOUT_SEARCH;

  function choose(option: SelectOption<Value>) {
    setOpen(false);
    if (option !== chosen) onChange(option.value);
  }

  const renderOption = (option: SelectOption<Value>) => (
    <Touchable
      key={option.value}
      role="radio"
      aria-checked={option === chosen}
      disabled={option.disabled}
      onPress={() => choose(option)}
      style={[styles.option, option === chosen && styles.chosen]}
    >
      <Labelled label={option.label} description={option.description} variant={option === chosen ? 'strong' : 'body'} />
      <Tick round checked={option === chosen} />
    </Touchable>
  );

  return (
    <FieldFrame {...words} noteId={noteId}>
      <Touchable
        {...describedBy(words, noteId)}
        aria-label={`${words.label}: ${chosen?.label ?? placeholder}`}
        aria-expanded={open}
        disabled={disabled}
        onPress={() => setOpen(true)}
        style={[box.box, styles.field, words.error ? box.invalid : null]}
        hoverStyle={styles.hovered}
        pressStyle={box.locked}
      >
        <Text tone={chosen ? 'default' : 'muted'} numberOfLines={1} style={styles.value}>
          {chosen?.label ?? placeholder}
        </Text>
        <Icon name="chevron-down" tone="muted" size={18} />
      </Touchable>
      <Sheet visible={open} title={title ?? words.label} tall={isMany} scroll={!isMany} onClose={() => setOpen(false)}>
        {isMany ? (
          <SearchedOptions options={options} chosen={chosen} renderOption={renderOption} onChoose={choose} />
        ) : (
          <View role="radiogroup" style={styles.options}>
            {options.length > 0 ? options.map(renderOption) : <EmptyState title={emptyText} />}
          </View>
        )}
      </Sheet>
    </FieldFrame>
  );
}

interface SearchedOptionsProps<Value> {
  readonly options: readonly SelectOption<Value>[];
  readonly chosen: SelectOption<Value> | undefined;
  readonly renderOption: (option: SelectOption<Value>) => ReactNode;
  readonly onChoose: (option: SelectOption<Value>) => void;
}

/** "jalapeno" finds "Jalapeño". */
const searchable = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();

function SearchedOptions<Value extends string | number>({
  options,
  chosen,
  renderOption,
  onChoose,
}: SearchedOptionsProps<Value>) {
  const styles = useStyles();
  const [search, setSearch] = useState('');
  const sought = searchable(search.trim());
  const found = options.filter((option) => searchable(`${option.label} ${option.description ?? ''}`).includes(sought));

  function chooseOnlyMatch() {
    const [only, other] = found;
    if (only && !other && !only.disabled) onChoose(only);
  }

  return (
    <>
      <SearchField label="Search" value={search} onChangeText={setSearch} onSubmit={chooseOnlyMatch} />
      <View role="radiogroup" style={[styles.options, styles.fill]}>
        <VirtualList
          items={found}
          keyOf={(option) => option.value}
          renderItem={renderOption}
          resetKey={sought}
          revealKey={sought ? null : chosen?.value}
          empty={<EmptyState icon="search" title="No matches" message="Try fewer letters." />}
        />
      </View>
    </>
  );
}

const useStyles = makeStyles((theme) => ({
  fill: { flex: 1 },
  field: {
    minHeight: sizes.touch + 2,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: 14,
  },
  hovered: { borderColor: theme.medium },
  value: { flex: 1, fontSize: 16 },
  options: { marginHorizontal: -space.sm },
  option: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: space.md,
    paddingVertical: space.sm,
    borderRadius: theme.radiusLg,
    outlineOffset: -2,
  },
  chosen: { backgroundColor: theme.accentLight },
}));

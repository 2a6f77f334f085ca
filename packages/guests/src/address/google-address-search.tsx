/*
 * Draws the Google lookup above a plain address form, while the search object from
 * createAddressSearch holds the query, suggestions, help text and busy flag. Typing goes to
 * search.type and a tapped row to search.pick; the component redraws from the store. Effects tie
 * the search to the form: each render passes on the current props, and a changed address, a
 * changed disabled flag or unmounting interrupts it.
 */
import { nativeThemeForAppearance, useStore } from '@brivel/core';
import {
  Icon,
  isDarkTheme,
  ListRow,
  ListSection,
  space,
  Spinner,
  Text,
  TextField,
  ThemeScope,
  useTheme,
} from '@brivel/ui';
import { useEffect, useLayoutEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { createAddressSearch, type AddressForm } from './address-search';

export interface GoogleAddressSearchProps extends AddressForm {
  /** Any text that changes whenever one of the form's address fields does. */
  readonly address: string;
  /** For a dark background under a light theme. */
  readonly dark?: boolean;
}

/** Stands above a form's plain address fields, and fills them from a picked suggestion. */
export function GoogleAddressSearch({ address, dark = false, ...form }: GoogleAddressSearchProps) {
  // Read from form instead of being split off in the parameters, so the object given to the search
  // still carries both.
  const { client, disabled = false } = form;
  const theme = useTheme();
  // The initializer runs on the first render only, so one search lives as long as the component
  // and starts with the first form it saw.
  const [search] = useState(() => createAddressSearch(form));
  const { query, suggestions, help, busy } = useStore(search, (state) => state);

  // Has no dependency list on purpose: it runs after every render, or the search would keep the
  // callbacks and client of an earlier one. It stands before the interrupting effect because
  // layout effects run in order.
  useLayoutEffect(() => search.follow(form));
  // What is typed into the plain fields must not be overwritten by a reply that was still on its way.
  useLayoutEffect(() => search.interrupt(), [search, address, disabled]);
  // Returns interrupt uncalled, as the cleanup, so it runs on unmount.
  useEffect(() => search.interrupt, [search]);

  // Without a client both the field and the list are left out, and the caption points to the plain
  // fields. While disabled, the field can't be edited and the rows can't be pressed.
  return (
    <ThemeScope theme={dark && !isDarkTheme(theme) ? nativeThemeForAppearance('dark') : theme}>
      <View style={styles.search}>
        {client && (
          <TextField
            label="Find your address with Google"
            aria-label="Search address with Google"
            placeholder="Start typing a street address"
            icon="search"
            autoCorrect={false}
            returnKeyType="search"
            editable={!disabled}
            value={query}
            onChangeText={search.type}
            trailing={
              busy && (
                <View accessible role="progressbar" aria-label="Looking up address" style={styles.spinner}>
                  <Spinner />
                </View>
              )
            }
          />
        )}
        {client && suggestions.length > 0 && (
          <>
            <ListSection>
              {suggestions.map((suggestion) => (
                <ListRow
                  key={suggestion.id}
                  label={suggestion.label}
                  aria-label={suggestion.label}
                  leading={<Icon name="location" tone="muted" size={20} />}
                  disabled={disabled}
                  onPress={() => void search.pick(suggestion)}
                />
              ))}
            </ListSection>
            <Text variant="caption" tone="muted" align="right" numberOfLines={1}>
              Google Maps
            </Text>
          </>
        )}
        <Text variant="caption" tone="muted" aria-live="polite">
          {client ? help : 'You can enter the address below.'}
        </Text>
      </View>
    </ThemeScope>
  );
}

const styles = StyleSheet.create({
  search: { gap: space.sm },
  spinner: { marginRight: space.md },
});

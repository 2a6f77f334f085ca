import { memo, useRef } from 'react';
import { StyleSheet, View, type TextInput } from 'react-native';
import { IconButton } from '../controls/icon-button';
import { Spinner } from '../feedback/spinner';
import { space } from '../look/tokens';
import { selectWhole } from './selecting-input';
import { TextField, type TextFieldProps } from './text-field';

export interface SearchFieldProps extends Omit<TextFieldProps, 'onSubmit' | 'onSubmitEditing' | 'password' | 'ref'> {
  readonly value: string;
  readonly onChangeText: (text: string) => void;
  /** Enter, with the text as it stands in the field: a scanner types faster than `value` follows. */
  readonly onSubmit?: (text: string) => void;
  /** A search is under way. */
  readonly busy?: boolean;
}

/** Its label is read aloud, and stands in the empty field unless a placeholder does. */
export const SearchField = memo(function SearchField({ onSubmit, busy, trailing, ...field }: SearchFieldProps) {
  const input = useRef<TextInput>(null);

  function clear() {
    field.onChangeText('');
    input.current?.focus();
  }

  function submit(text: string) {
    // The next scan would stand behind this one, and find nothing.
    if (input.current) selectWhole(input.current, text);
    onSubmit?.(text);
  }

  return (
    <TextField
      hideLabel
      selectTextOnFocus
      icon="search"
      role="searchbox"
      placeholder={field.label}
      enterKeyHint="search"
      autoCapitalize="none"
      autoComplete="off"
      autoCorrect={false}
      {...field}
      ref={input}
      onSubmitEditing={({ nativeEvent }) => submit(nativeEvent.text)}
      trailing={
        <>
          {busy && (
            <View style={styles.spinner}>
              <Spinner />
            </View>
          )}
          {field.value !== '' && field.editable !== false && (
            <IconButton icon="close" label="Clear search" tone="muted" onPress={clear} />
          )}
          {trailing}
        </>
      }
    />
  );
});

const styles = StyleSheet.create({ spinner: { paddingRight: space.md } });

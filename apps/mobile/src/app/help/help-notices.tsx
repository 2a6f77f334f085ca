import type { GuidanceCopyKey } from '@brivel/guidance';
import { Notice, Text } from '@brivel/ui';
import { View } from 'react-native';
import { helpStyles } from './help-styles';
import { useHelpWords } from './help-words';

export function HelpNotice({ name }: { readonly name: GuidanceCopyKey }) {
  const { copy } = useHelpWords();
  return <Notice kind="warning" message={copy(name)} style={helpStyles.notice} />;
}

export function HelpError({ message }: { readonly message: string | null }) {
  if (!message) return null;
  return (
    <View role="status" aria-live="polite" style={helpStyles.errorBox}>
      <Text style={helpStyles.error}>{message}</Text>
    </View>
  );
}

import { useTexts } from '@brivel/core';
import { Segmented } from '@brivel/ui';
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { StyleSheet } from 'react-native';
import type { AuthStackParamList } from '../auth-routes';
import { authTexts } from '../auth-texts';

export type PublicTab = 'home' | 'demo';

export function PublicAuthNav({ current }: { readonly current: PublicTab }) {
  const t = useTexts(authTexts);
  const navigation = useNavigation<NativeStackNavigationProp<AuthStackParamList>>();
  return (
    <Segmented<PublicTab>
      options={[
        { value: 'home', label: t.home },
        { value: 'demo', label: t.demo },
      ]}
      value={current}
      onChange={(tab) => (tab === 'home' ? navigation.popTo('Login') : navigation.navigate('DemoAccess'))}
      style={styles.tabs}
    />
  );
}

const styles = StyleSheet.create({ tabs: { width: 184 } });

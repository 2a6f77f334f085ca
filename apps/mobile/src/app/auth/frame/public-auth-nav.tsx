import { Segmented } from '@brivel/ui';
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { StyleSheet } from 'react-native';
import type { AuthRoutes } from '../../common';

export type PublicTab = 'home' | 'demo';

export function PublicAuthNav({ current }: { readonly current: PublicTab }) {
  const navigation = useNavigation<NativeStackNavigationProp<AuthRoutes>>();
  return (
    <Segmented<PublicTab>
      options={[
        { value: 'home', label: 'Home' },
        { value: 'demo', label: 'Demo' },
      ]}
      value={current}
      onChange={(tab) => (tab === 'home' ? navigation.popTo('Login') : navigation.navigate('DemoAccess'))}
      style={styles.tabs}
    />
  );
}

const styles = StyleSheet.create({ tabs: { width: 184 } });

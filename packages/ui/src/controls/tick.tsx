import { View } from 'react-native';
import { Icon } from '../icons/icon';
import { makeStyles } from '../look/theme';

/** The mark of a checkbox or, round, of a radio. It shows the choice by shape as well as by colour. */
export function Tick({ checked, round }: { readonly checked: boolean; readonly round?: boolean }) {
  const styles = useStyles();
  return (
    <View style={[styles.box, round && styles.round, checked && styles.checked]}>
      {checked && <Icon name="check" tone="onPrimary" size={16} strokeWidth={3} />}
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  box: {
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 7,
    borderWidth: 1.5,
    borderColor: theme.medium,
  },
  round: { borderRadius: 12 },
  checked: { borderColor: theme.primary, backgroundColor: theme.primary },
}));

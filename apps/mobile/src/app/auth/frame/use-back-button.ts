import { device } from '@brivel/device';
import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';

/** While the screen is in front, the device's back button does this. Null leaves the press to others. */
export function useBackButton(onBack: (() => void) | null): void {
  const isFocused = useIsFocused();
  useEffect(() => {
    if (!isFocused || !onBack) return undefined;
    return device.backButton.subscribe(() => {
      onBack();
      return true;
    });
  }, [isFocused, onBack]);
}

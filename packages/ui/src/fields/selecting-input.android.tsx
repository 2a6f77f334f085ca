import { TextInput } from 'react-native';

export { TextInput as SelectingInput };

export const selectWhole = (input: TextInput, text: string): void => input.setSelection(0, text.length);

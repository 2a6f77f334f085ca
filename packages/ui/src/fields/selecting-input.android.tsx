export { TextInput as SelectingInput } from 'react-native';

import type { ReactElement } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

export type CameraFormat = 'ean-13' | 'ean-8' | 'qr-code' | 'code-128' | 'code-39' | 'upc-a' | 'upc-e' | 'pdf-417';

export interface CameraCode {
  /** The code's raw text, control characters included; empty when it could not be read. */
  readonly value: string;
  readonly format: CameraFormat;
}

export interface CameraViewProps {
  readonly formats: readonly CameraFormat[];
  /** While false the camera rests and reports nothing. */
  readonly active: boolean;
  /** The codes of one frame: the same code comes many times a second. */
  readonly onCodes: (codes: readonly CameraCode[]) => void;
  readonly onError?: (message: string) => void;
  readonly style?: StyleProp<ViewStyle>;
}

export interface Camera {
  /** Ask after `device.permissions.request('camera')` was granted. A computer's only camera counts as its back one. */
  readonly hasBackCamera: () => Promise<boolean>;
  readonly CameraView: (props: CameraViewProps) => ReactElement | null;
}

import type { CameraCode, CameraViewProps } from '../camera/camera.types';
import type { WebViewProps } from '../web-view/web-view.types';

interface CameraState {
  hasBackCamera: boolean;
  /** Those of the view that is up, or null. */
  props: CameraViewProps | null;
}

interface WebViewState {
  /** Those of the view that is up, or null: call its listeners to play the page. */
  props: WebViewProps | null;
  /** What was given to `run`. */
  scripts: string[];
  focusRequests: number;
  mounts: number;
}

const freshCamera = (): CameraState => ({ hasBackCamera: true, props: null });
const freshWebView = (): WebViewState => ({ props: null, scripts: [], focusRequests: 0, mounts: 0 });

/** The test's hand on `CameraView`. */
export const testCamera = {
  ...freshCamera(),
  /** Holds codes before the camera for one frame. A resting camera, or one that seeks other formats, sees none. */
  see(...codes: CameraCode[]): void {
    const { props } = testCamera;
    const seen = codes.filter(({ format }) => props?.active && props.formats.includes(format));
    if (seen.length > 0) props?.onCodes(seen);
  },
};

/** The test's hand on `WebView`. */
export const testWebView = freshWebView();

export function resetTestViews(): void {
  Object.assign(testCamera, freshCamera());
  Object.assign(testWebView, freshWebView());
}

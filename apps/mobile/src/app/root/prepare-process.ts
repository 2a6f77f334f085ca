import { installMobileKovraRuntimeLogger } from '@brivel/api';
import { installLocalDemo } from '@brivel/demo';

/** For the entry points, before the first render and so before the first request. */
export function prepareProcess(): void {
  installLocalDemo();
  installMobileKovraRuntimeLogger();
}

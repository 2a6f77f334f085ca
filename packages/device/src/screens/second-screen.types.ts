export interface SecondDisplay {
  readonly id: number;
  readonly name: string;
  readonly width: number;
  readonly height: number;
}

/** Hosts the root view registered as "BrivelCustomerDisplay", which is given `session`: plain JSON, or null. */
export interface SecondScreen {
  listDisplays(): Promise<readonly SecondDisplay[]>;
  /** False when the view did not come up. */
  show(request: { readonly session: object | null; readonly displayId?: number }): Promise<boolean>;
  /** False when no view is up. */
  update(request: { readonly session: object | null }): Promise<boolean>;
  /** False when no view was up. */
  dismiss(): Promise<boolean>;
}

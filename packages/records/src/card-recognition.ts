/** What the service knows of a returning card holder before the card is read. */
export type CardRecognition = {
  enabled: true;
  knownEmail: string | null;
  knownName: string | null;
  visitCount: number | null;
  needEmail: boolean;
  needPhone: boolean;
};

// Types only: the plain records that several rooms share.
export {};

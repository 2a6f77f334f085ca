import { createPollingScaleDriver, type NetworkScaleDriver } from './scale-driver';
import { scaleModelFacts } from './scale-models';
import type { ScaleTransport } from './scale-transport';

/** A fresh driver of the model. */
export const createNetworkScaleDriver = (model: unknown, transport: ScaleTransport): NetworkScaleDriver =>
  createPollingScaleDriver(scaleModelFacts(model), transport);

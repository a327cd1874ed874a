import type { PanelSamples } from '../panels';
import { panels as tavern } from './recruit';

const prepare = (record?: object) => () => {
  void tavern.PUB_DLG?.();
  return record as never;
};

export const panels: PanelSamples = {
  PUB_SHOP: prepare({ param: '0' }),
  PUB_FEED_BOX: prepare(),
  PUB_FEED_BACK: prepare(),
  PUB_FEED_UPDATE: prepare(),
};

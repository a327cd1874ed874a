import { ComPublicData } from './ComPublicData';

const factories = new Map<string, () => object>();

/** Makes a record class known by its name, so that its panel can be opened again without a record at hand. */
export function addPanelRecord(className: string, make: () => object): void {
  factories.set(className, make);
}

/** A fresh record for a panel class: its "…Param", "…UIData" or "…Data", else a plain one. */
export function makePanelRecord(panelClassName: string): ComPublicData {
  for (const ending of ['Param', 'UIData', 'Data']) {
    const make = factories.get(panelClassName + ending);
    if (!make) continue;
    const record = make();
    return record instanceof ComPublicData ? record : new ComPublicData();
  }
  return new ComPublicData();
}

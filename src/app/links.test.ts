/*
 * Checks every table row that has both a panel number and parameters, and collects the parameter
 * names that neither the panel's registered record nor the two lists above the test contain.
 * Importing `./features` registers the panels whose records are read.
 */
import { expect, it } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import { PanelManage } from '../ui/framework/PanelManage';
import { startPanels } from '../ui/framework/testing/panels';
import { linkParameters } from '../ui/widgets/sourceLinks';
import './features';

/** Parameters that a link to any window may have. */
const COMMON = ['closeOthers', 'close', 'reopen'];
/** The tavern uses `defineId` to find an event's page. */
const OTHERS = ['defineId'];
const SOME_PLACE = 3;

it('links in tables pass only parameters that their window reads', () => {
  startPanels();
  Object.assign(ManageBasis.classes, { WorldMapData: { getMaxCityClearanceId: () => 1 } });
  ManageBasis.ActivityLogic = { getDataByPanelID: () => ({ activityId: 1 }) } as never;
  const unknown = new Set<string>();
  for (const [name, rows] of Object.entries(TemplateReader.value!)) {
    for (const row of Object.values(rows) as Record<string, string>[]) {
      // In a `pl_id` such as `1:205` the panel is 205; a missing or zero number skips the row.
      const panel = Number(row.pl_id?.split?.(':')[1]);
      if (!panel || !row.pl_param) continue;
      const [source] = (name === 'DropFrom' && TemplateReader.getDropFromById(row.from)) || [];
      const params = source ? linkParameters({ ...source, ...row } as typeof source, 0, 0, SOME_PLACE) : row.pl_param;
      // A panel without a record accepts only the names in the two lists.
      const record = PanelManage.inst.getPanelUIParam(panel) ?? {};
      for (const pair of params.split(',').filter(Boolean)) {
        // From `tab:2,close:1` the names `tab` and `close` are checked, not their values.
        const [key] = pair.split(':');
        if (!(key in record) && ![...COMMON, ...OTHERS].includes(key)) unknown.add(`${name}: ${row.pl_id} ${key}`);
      }
    }
  }
  expect([...unknown]).toEqual([]);
});

import { ManageBasis } from '../../core/ManageBasis';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';

const RUNNING = 1;

/**
 * Items that running activities drop in a game feature. `functionId`: `RMAP_RESOU` for resources, `RMAP_MONSTER` for
 * monsters.
 */
export function activityDrops(functionId: number): string[] {
  const items = TemplateReader.getTemplateArray(TemplateReader.ACTIVITY_DEFINE)
    .filter(({ itemid, panelid }) => itemid && ManageBasis.ActivityLogic?.getDataByPanelID(panelid)?.status === RUNNING)
    .flatMap(({ itemid }) => splitList(itemid))
    .filter((id) => {
      const drop = TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.drop;
      return drop && TemplateReader.getDropFromById(drop)?.some(({ funid }) => funid === functionId);
    });
  return [...new Set(items)].map((id) => `3:${id}:1`);
}

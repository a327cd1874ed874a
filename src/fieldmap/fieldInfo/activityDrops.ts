import { ManageBasis } from '../../core/ManageBasis';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';

const RUNNING = 1;

/**
 * Items that running activities drop in a game feature, as entries "type:id:1". `functionId`: `RMAP_RESOU` for
 * resources, `RMAP_MONSTER` for monsters.
 */
export function activityDrops(functionId: number): string[] {
  const isRunning = (panelId: number) => ManageBasis.ActivityLogic?.getDataByPanelID(panelId)?.status === RUNNING;
  const isDroppedThere = (item: string) => {
    // The column `drop` names the game features in which the item can be found.
    const sources = TemplateReader.getTemplateById(TemplateReader.ITEM, item)?.drop;
    return !!sources && !!TemplateReader.getDropFromById(sources)?.some(({ funid }) => funid === functionId);
  };
  const items = TemplateReader.getTemplateArray(TemplateReader.ACTIVITY_DEFINE)
    .filter(({ itemid, panelid }) => itemid && isRunning(panelid))
    .flatMap(({ itemid }) => splitList(itemid))
    .filter(isDroppedThere);
  return [...new Set(items)].map((id) => `3:${id}:1`);
}

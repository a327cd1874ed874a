import { ManageBasis } from '../../core/ManageBasis';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';

const RUNNING = 1;

/**
 * Items that running activities drop in a game feature, as entries "type:id:1". `functionId`: `RMAP_RESOU` for
 * resources, `RMAP_MONSTER` for monsters.
 */
export function activityDrops(functionId: number): string[] {
  const isDropped = (item: string) => {
    const sources = TemplateReader.getTemplateById(TemplateReader.ITEM, item)?.drop;
    return !!sources && !!TemplateReader.getDropFromById(sources)?.some(({ funid }) => funid === functionId);
  };
  const items = TemplateReader.getTemplateArray(TemplateReader.ACTIVITY_DEFINE)
    .filter(({ itemid, panelid }) => itemid && ManageBasis.ActivityLogic?.getDataByPanelID(panelid)?.status === RUNNING)
    .flatMap(({ itemid }) => splitList(itemid))
    .filter(isDropped);
  return [...new Set(items)].map((id) => `3:${id}:1`);
}

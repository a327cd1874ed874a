import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Panel } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { type Source, targetOf } from './sourcePlaces';

// The link that leads the player to a source of an item. The table has its parameters, as in "city:-1,close:1".
// `linkParameters` adapts them to the item, the place that the player has chosen, and his progress.

/** Length of a hero's id. Ids of troop types have another length. */
const HERO_ID_DIGITS = 4;
const { classes } = ManageBasis;

/** The values from which the parameters of a source's link are calculated. */
interface LinkTarget {
  source: Source;
  itemId: number;
  /** Needed number of the item. */
  needed: number;
  /** Id of the place that the player has chosen, if the source lists several. */
  chosen: number | null;
}

/** The parameters of a link: pairs "key:value", joined by ",". */
class LinkParameters {
  private readonly pairs: [key: string, value: string][];

  constructor(text: string | undefined) {
    this.pairs = splitList(text).map((pair) => {
      const colon = pair.indexOf(':');
      return colon < 0 ? [pair, ''] : [pair.slice(0, colon), pair.slice(colon + 1)];
    });
  }

  get(key: string): string | undefined {
    return this.pairs.find(([name]) => name === key)?.[1];
  }

  add(key: string, value: string | number): void {
    this.pairs.push([key, String(value)]);
  }

  /** Replaces the pair with this key by another pair. Returns false if there is none. */
  replace(key: string, newKey: string, value: string | number): boolean {
    const index = this.pairs.findIndex(([name]) => name === key);
    if (index >= 0) this.pairs[index] = [newKey, String(value)];
    return index >= 0;
  }

  remove(key: string): void {
    const index = this.pairs.findIndex(([name]) => name === key);
    if (index >= 0) this.pairs.splice(index, 1);
  }

  toString(): string {
    return this.pairs.map(([key, value]) => (value === '' ? key : `${key}:${value}`)).join(',');
  }
}

/** Changes to the parameters of a link, by the panel to which it leads. Other links stay as they are in the table. */
const LINK_CHANGES: Partial<Record<number, (link: LinkParameters, target: LinkTarget) => void>> = {
  [Panel.LEGION_TASK_RACE]: (link) => link.remove('FactionRace'),
  [Panel.MAP_HEROFIGHTING]: (link, { source, chosen }) => {
    if (source.dropData.herowarbycity) return;
    link.replace('city', 'cityId', chosen && chosen > 0 ? chosen : classes.WorldMapData.getMaxCityClearanceId());
  },
  [Panel.WAREHOUSE_DLG]: (link, { itemId }) => link.add('resID', itemId),
  [Panel.INSTANCE_YXSL]: (link, { chosen }) => {
    if (chosen !== null) link.replace('dungeonid', 'levelId', chosen);
  },
  [Panel.INSTANCE_JDZY]: (link, { chosen }) => {
    if (chosen !== null && !link.replace('dungeonid', 'tab', chosen)) link.replace('tab', 'tab', chosen);
  },
  [Panel.SMITHY_GETMATERIAL_WND]: (link, { itemId, needed }) => {
    link.add('itemID', itemId);
    link.add('needNum', needed);
  },
  [Panel.SMITHY_MERGEMATERIAL_WND]: (link, { itemId }) => link.add('itemID', itemId),
  [Panel.ACTIVITY_PAY_FIRST]: (link, { itemId }) => {
    const [id] = (TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.data ?? '').split(':');
    const kind = id.length === HERO_ID_DIGITS ? Data.COST_TYPE_HERO : Data.COST_TYPE_ARMY;
    link.add('param', classes.ActivityLogic.getPayFirstHeroTab(kind, Number(id)));
  },
  [Panel.BUILD_RESOURCE_ADD_WND]: (link, { itemId, needed }) => {
    link.add('needResType', itemId);
    link.add('needResValue', needed);
  },
  [Panel.RMAP_SHOW_EXPLORE]: (link, { itemId }) => {
    const value = link.get('itemId');
    if (value === '-1') link.replace('itemId', 'itemId', itemId);
    else if (value === '0') link.remove('itemId');
  },
  [Panel.ACTIVITY]: openActivityPage,
  [Panel.WELFARE]: openActivityPage,
};

/** Lets a link to the event window open the page of its event, scrolled to the item. */
function openActivityPage(link: LinkParameters, { source, itemId }: LinkTarget): void {
  const page = source.dropData.panelID;
  const activity = ManageBasis.ActivityLogic.getDataByPanelID(Number(page));
  if (activity) link.replace('panelID', 'defaultActID', activity.activityId);
  if (page && Number(page) !== ACTIVITY_TAB.ACTIVITY_GIFT) link.add('tab', itemId);
}

/** Adapts the parameters of a source's link to the item, the chosen place and the player's progress. */
export function linkParameters(source: Source, itemId: number, needed: number, chosen: number | null): string {
  const link = new LinkParameters(source.pl_param);
  LINK_CHANGES[targetOf(source)]?.(link, { source, itemId, needed, chosen });
  return link.toString();
}

import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityDefineType } from '../core/ActivityDefineType';
import type { ComPublicData } from '../core/ComPublicData';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { InnLogic } from './InnLogic';
import { isLimitedHeroInSenior } from './limitedHero';
import { begunEvent } from './openPools';
import { pubPages } from './pages';
import { PubType } from './PubType';

// The tabs of the tavern: two permanent ones, for heroes and troops, and one for each running event.

const { HERORECUIT, PUB_INN, PUB_GOD, PUB_CROSS_SERVER } = ActivityDefineType;
const TROOP_FUNCTIONS = [FunctionManageIdx.PUB_ARMY_NORMAL, FunctionManageIdx.PUB_ARMY_SENIOR];
/** Titles of tabs by kind. Other tabs have the name of their event as title. */
const TITLES: Record<number, TextId> = {
  [PubType.Type_Hero]: 110014,
  [PubType.Type_Army]: Text.TROOPS,
  [HERORECUIT]: 713047,
};

export interface TavernTab {
  /** A `PubType` for a permanent tab, or the `ActivityDefineType` of the tab's event. */
  kind: number;
  /** The event; null for a permanent tab. */
  activity: ActivityInfo | null;
}

/** The tabs that the player can open now, in their order. */
export function availableTabs(): TavernTab[] {
  const tabs: TavernTab[] = [{ kind: PubType.Type_Hero, activity: null }];
  const hasTroopPool = TROOP_FUNCTIONS.some((id) => FunctionManage.inst.IsOpen(id));
  if (hasTroopPool) tabs.push({ kind: PubType.Type_Army, activity: null });
  for (const kind of [HERORECUIT, PUB_INN, PUB_GOD, PUB_CROSS_SERVER]) {
    const activity = eventForPlayer(kind);
    if (activity) tabs.push({ kind, activity });
  }
  return tabs.filter(({ kind }) => pubPages.has(kind));
}

/** The running event of this kind if the player can take part in it and it has a tab of its own, otherwise null. */
function eventForPlayer(kind: number): ActivityInfo | null {
  if (kind === HERORECUIT && isLimitedHeroInSenior()) return null;
  const event = begunEvent(kind);
  if (!event || !FunctionManage.inst.IsOpenEx(event.temActivityPlan.level1)) return null;
  return kind === PUB_INN && !InnLogic.isLevelReached ? null : event;
}

export function titleOfTab({ kind, activity }: TavernTab): string {
  return TITLES[kind] ? TemplateReader.getLanguageById(TITLES[kind]) : (activity?.temActivityDefine.name ?? '');
}

/**
 * Index of the tab on which the tavern opens. `record` can name the tab: `defineId` is the kind of its event, `tab` the
 * id of its event, and `param` "tab_1" its position. Without such a tab, the tavern opens on the event of the limited
 * hero if `preferEvent` is true, and else on the first tab.
 */
export function startTab(
  tabs: readonly TavernTab[],
  record: (Partial<ComPublicData> & { defineId?: number | string }) | null,
  preferEvent: boolean,
): number {
  const { defineId: eventKind, tab: eventId, param = '' } = record ?? {};
  const indexByKind = tabs.findIndex(({ activity }) => Number(activity?.temActivityDefine.id) === Number(eventKind));
  if (eventKind && indexByKind >= 0) return indexByKind;
  const indexById = tabs.findIndex(({ activity }) => Number(activity?.activityId) === Number(eventId));
  if (eventId && indexById >= 0) return indexById;
  const [keyword, position] = String(param).split('_');
  if (keyword === 'tab') return tabs[Number(position)] ? Number(position) : 0;
  const tabOfLimitedHero = tabs.findIndex(({ kind }) => kind === HERORECUIT);
  return preferEvent && tabOfLimitedHero >= 0 ? tabOfLimitedHero : 0;
}

import { cityName } from '../core/names';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { ResouMapData } from '../fieldmap/ResouMapData';
import type { Messages } from '../generated/proto/messages';
import { AutoState } from './AutoState';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';

type WireGroup = Messages['ProtoGroups.PlayerGroups'];

/** A text with its values. */
export type News = [text: TextId, ...values: (string | number)[]];

const FIGHTS_TEXT = 109011;
const FIGHTS_AGAIN_TEXT = 109012;
const ENDED: Partial<Record<AutoState, TextId>> = { [AutoState.CITY]: 109066, [AutoState.RMAP]: 109065 };
const MARCHES_TEXT = 109040;
const OPEN_GROUND_TEXT = 802098;
const ATTACKING_SIDE = 1;

/** What the player hears in a city war when his group joins in; 0 when there is nothing to tell. */
export function warNews(known: PlayerGroupsItemData | null, told: WireGroup): TextId {
  if (!known || told.secstate !== HeroCityWarState.COMBAT) return 0;
  if (known.nStateSecond === HeroCityWarState.DEAD) return FIGHTS_AGAIN_TEXT;
  const byHand = known.autoInfo.autoState === AutoState.NORMAL;
  // Between two attacks a defender only waits: it does not join in anew.
  const isNew = known.nStateSecond === HeroCityWarState.NORMAL && known.secondBefore !== HeroCityWarState.COMBAT;
  return isNew && byHand ? FIGHTS_TEXT : 0;
}

/** The state that the automatic dispatch of a group has now; a record without settings changes nothing. */
const autoStateOf = (known: PlayerGroupsItemData | null, { groupSet }: WireGroup) =>
  groupSet?.autoState ?? known?.autoInfo.autoState ?? AutoState.NORMAL;

/** The last group of an automatic dispatch leaves it. */
export function endNews(known: PlayerGroupsItemData | null, told: WireGroup, inDispatch: number): News[] {
  const before = known?.autoInfo.autoState ?? AutoState.NORMAL;
  const ended = ENDED[before];
  return ended && autoStateOf(known, told) !== before && inDispatch === 1 ? [[ended]] : [];
}

/** An automatic dispatch has sent a group to its next goal. */
export function dispatchNews(known: PlayerGroupsItemData | null, told: WireGroup): News[] {
  const auto = autoStateOf(known, told);
  if (auto === AutoState.CITY && known && known.nState !== HeroState.CITY_WAR && told.state === HeroState.CITY_WAR) {
    const [city, , side] = told.param.split(',').map(Number);
    const name = cityName(city);
    return [[side === ATTACKING_SIDE ? Text.GROUP_ATTACKS : Text.GROUP_DEFENDS, known.strName, name]];
  }
  const isNext = !known || told.groupSet?.num === known.autoInfo.autoNum - 1;
  const march = auto === AutoState.RMAP && isNext ? ResouMapData.getMarchingDataByGroupUid(told.uid, 0) : null;
  if (!march) return [];
  const work = { [HeroCityWarState.RMAP_Collection]: Text.FIELD_GATHER, [HeroCityWarState.RMAP_Hunting]: Text.HUNT }[
    known?.nStateSecond ?? told.secstate
  ] as TextId | undefined;
  const { point, ResTM } = march.aimsData;
  const goal = ResTM ? `${ResTM.name}(Lv.${ResTM.lv})` : TemplateReader.getLanguageById(OPEN_GROUND_TEXT);
  return [[MARCHES_TEXT, told.name, work ? TemplateReader.getLanguageById(work) : '', goal, point.x, point.y]];
}

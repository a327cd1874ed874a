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

/** Id of a text, with the values to insert. */
export type News = [text: TextId, ...values: (string | number)[]];

const FIGHTS_TEXT = 109011;
const FIGHTS_AGAIN_TEXT = 109012;
const ENDED: Partial<Record<AutoState, TextId>> = { [AutoState.CITY]: 109066, [AutoState.RMAP]: 109065 };
const MARCHES_TEXT = 109040;
const OPEN_GROUND_TEXT = 802098;
const ATTACKING_SIDE = 1;

/**
 * Id of the prompt that tells the player that his group has started to fight in the city war that he watches; 0 for no
 * prompt.
 */
export function warNews(previous: PlayerGroupsItemData | null, update: WireGroup): TextId {
  if (!previous || update.secstate !== HeroCityWarState.COMBAT) return 0;
  if (previous.nStateSecond === HeroCityWarState.DEAD) return FIGHTS_AGAIN_TEXT;
  const byHand = previous.autoInfo.autoState === AutoState.NORMAL;
  // A defending group waits between two attacks. Its next fight is not announced again.
  const isNew = previous.nStateSecond === HeroCityWarState.NORMAL && previous.secondBefore !== HeroCityWarState.COMBAT;
  return isNew && byHand ? FIGHTS_TEXT : 0;
}

/** Automatic dispatch of a group after an update. An update without `groupSet` does not change it. */
const autoStateOf = (previous: PlayerGroupsItemData | null, { groupSet }: WireGroup) =>
  groupSet?.autoState ?? previous?.autoInfo.autoState ?? AutoState.NORMAL;

/** Prompt that an automatic dispatch has ended, because its last group has left it. */
export function endNews(previous: PlayerGroupsItemData | null, update: WireGroup, groupsInDispatch: number): News[] {
  const before = previous?.autoInfo.autoState ?? AutoState.NORMAL;
  const ended = ENDED[before];
  return ended && autoStateOf(previous, update) !== before && groupsInDispatch === 1 ? [[ended]] : [];
}

/** Prompt that an automatic dispatch has sent a group to its next city, or to its next target on the field map. */
export function dispatchNews(previous: PlayerGroupsItemData | null, update: WireGroup): News[] {
  const auto = autoStateOf(previous, update);
  if (
    auto === AutoState.CITY &&
    previous &&
    previous.nState !== HeroState.CITY_WAR &&
    update.state === HeroState.CITY_WAR
  ) {
    const [city, , side] = update.param.split(',').map(Number);
    const name = cityName(city);
    return [[side === ATTACKING_SIDE ? Text.GROUP_ATTACKS : Text.GROUP_DEFENDS, previous.strName, name]];
  }
  const isNext = !previous || update.groupSet?.num === previous.autoInfo.autoNum - 1;
  const march = auto === AutoState.RMAP && isNext ? ResouMapData.getMarchingDataByGroupUid(update.uid, 0) : null;
  if (!march) return [];
  const work = { [HeroCityWarState.RMAP_Collection]: Text.FIELD_GATHER, [HeroCityWarState.RMAP_Hunting]: Text.HUNT }[
    previous?.nStateSecond ?? update.secstate
  ] as TextId | undefined;
  const { point, ResTM } = march.aimsData;
  const goal = ResTM ? `${ResTM.name}(Lv.${ResTM.lv})` : TemplateReader.getLanguageById(OPEN_GROUND_TEXT);
  return [[MARCHES_TEXT, update.name, work ? TemplateReader.getLanguageById(work) : '', goal, point.x, point.y]];
}

import { Side } from '../core/cityKinds';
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
const ENDED_TEXTS: Partial<Record<AutoState, TextId>> = { [AutoState.CITY]: 109066, [AutoState.RMAP]: 109065 };
const MARCHES_TEXT = 109040;
const OPEN_GROUND_TEXT = 802098;
/** What a group does on the field map. */
const WORK_TEXTS: Partial<Record<HeroCityWarState, TextId>> = {
  [HeroCityWarState.RMAP_Collection]: Text.FIELD_GATHER,
  [HeroCityWarState.RMAP_Hunting]: Text.HUNT,
};

/**
 * Id of the prompt that tells the player that his group has started to fight in the city war that he watches; 0 for no
 * prompt.
 */
export function warNews(previous: PlayerGroupsItemData | null, update: WireGroup): TextId {
  if (!previous || update.secstate !== HeroCityWarState.COMBAT) return 0;
  if (previous.nStateSecond === HeroCityWarState.DEAD) return FIGHTS_AGAIN_TEXT;
  const wasSentByPlayer = previous.autoInfo.autoState === AutoState.NORMAL;
  // A defending group waits between two attacks. Its next fight is not announced again.
  const isFirstFight =
    previous.nStateSecond === HeroCityWarState.NORMAL && previous.secondBefore !== HeroCityWarState.COMBAT;
  return isFirstFight && wasSentByPlayer ? FIGHTS_TEXT : 0;
}

/** Automatic dispatch of a group after an update. An update without `groupSet` does not change it. */
const autoStateOf = (previous: PlayerGroupsItemData | null, { groupSet }: WireGroup) =>
  groupSet?.autoState ?? previous?.autoInfo.autoState ?? AutoState.NORMAL;

/**
 * Prompt that an automatic dispatch has ended, because its last group has left it. `isLastInDispatch`: whether this
 * group was the only one in its dispatch before the update.
 */
export function endNews(previous: PlayerGroupsItemData | null, update: WireGroup, isLastInDispatch: boolean): News[] {
  const dispatchBefore = previous?.autoInfo.autoState ?? AutoState.NORMAL;
  const hasLeft = autoStateOf(previous, update) !== dispatchBefore;
  const endText = ENDED_TEXTS[dispatchBefore];
  return endText && hasLeft && isLastInDispatch ? [[endText]] : [];
}

/**
 * Prompt that an automatic dispatch has sent a group to its next city, or to its next target on the field map; empty if
 * it has not. `previous`: the group before the update; null for a new group.
 */
export function dispatchNews(previous: PlayerGroupsItemData | null, update: WireGroup): News[] {
  switch (autoStateOf(previous, update)) {
    case AutoState.CITY: {
      const hasJoinedWar = previous && previous.nState !== HeroState.CITY_WAR && update.state === HeroState.CITY_WAR;
      return hasJoinedWar ? [joinNews(previous.strName, update.param)] : [];
    }
    case AutoState.RMAP:
      return hasNewMarch(previous, update) ? marchNews(previous, update) : [];
    default:
      return [];
  }
}

/** Whether a group has just set out on the field map. Each march uses up one of those that the player has ordered. */
function hasNewMarch(previous: PlayerGroupsItemData | null, { groupSet }: WireGroup): boolean {
  const isNewGroup = !previous;
  return isNewGroup || groupSet?.num === previous.autoInfo.autoNum - 1;
}

/** Prompt that a group has joined the attackers or the defenders of a city. `post`: "city,revivals,side". */
function joinNews(groupName: string, post: string): News {
  const [city, , side] = post.split(',').map(Number);
  return [side === Side.ATTACK ? Text.GROUP_ATTACKS : Text.GROUP_DEFENDS, groupName, cityName(city)];
}

/** Prompt with the name of the group, its work on the field map, and its target. */
function marchNews(previous: PlayerGroupsItemData | null, update: WireGroup): News[] {
  const march = ResouMapData.getMarchingDataByGroupUid(update.uid, 0);
  if (!march) return [];
  const workText = WORK_TEXTS[(previous?.nStateSecond ?? update.secstate) as HeroCityWarState];
  const work = workText ? TemplateReader.getLanguageById(workText) : '';
  const { point, ResTM: site } = march.aimsData;
  const target = site ? `${site.name}(Lv.${site.lv})` : TemplateReader.getLanguageById(OPEN_GROUND_TEXT);
  return [[MARCHES_TEXT, update.name, work, target, point.x, point.y]];
}

import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { postName } from '../../core/names';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ArenaData } from '../../pvp/arena/ArenaData';
import { getReardByRank } from '../../pvp/arena/arenaPlaceRewards';
import { UNRANKED } from '../../pvp/arena/arenaRules';
import type { RewardsReply } from '../CampaginLogic';
import type { BattleData } from '../sim/BattleData';
import { PlayType } from '../sim/states';

// Result of the game mode in the window after a victory: the player's new rank in the arena, his floor of the tower,
// his new post in the legion, or his damage to the demon army. The server sends the result as the text `params`, which
// has another form for each mode.

type Window = UiOf<'Battle/CampaignOver'>;
type RankReward = UiOf<'Battle/CampaignOver.Com_value'> | UiOf<'Battle/CampaignOver.Com_value_up'>;

const RESERVE_TEXT = 705009;
/** `params` of a reply if the player has won but his victory has no effect. */
const NOT_COUNTED = 'invalid';

/** Page numbers of the UI controller "c_reward": what the victory has brought. */
enum Outcome {
  NOTHING,
  DROPS,
  /** The new arena rank also has a better reward. */
  BETTER_RANK_REWARD,
  BETTER_RANK,
  SAME_RANK,
  LEGION_POST,
  NOT_COUNTED,
  TOWER_WITH_DROPS,
  TOWER_WITHOUT_DROPS,
  DEMON_ARMY,
}

export const ARENA_TYPES: number[] = [BattleType.COMBAT_TYPE_JJC, BattleType.COMBAT_TYPE_JJCDEF];
/** Game modes with a result of their own, such as a new rank. In the others, the window only shows the rewards. */
const TYPES_WITH_RESULT = [
  ...ARENA_TYPES,
  BattleType.COMBAT_TYPE_TOWER,
  BattleType.COMBAT_TYPE_JOBCHALLENGE,
  BattleType.COMBAT_TYPE_DEMON_ARMY,
];

/** Whether the window shows a result of the game mode, or rewards. */
export function hasResult({ type, playType, resultServer }: BattleData): boolean {
  // Watched battles and those of the tutorial belong to no game mode.
  if (playType !== PlayType.FIGHT) return false;
  return TYPES_WITH_RESULT.includes(type) || !!(resultServer as RewardsReply | undefined)?.dropStr;
}

/** Fills in the result of the game mode, such as the player's new rank in the arena. */
export function showResult(view: Window, battle: BattleData): void {
  const reply = battle.resultServer as RewardsReply | undefined;
  const isFight = battle.playType === PlayType.FIGHT;
  const isArenaFight = isFight && ARENA_TYPES.includes(battle.type);
  view.setPage('c_type', isArenaFight);
  view.setPage('c_reward', Outcome.NOTHING);
  if (!isFight) return;

  const params = reply?.params ?? '';
  const hasDrops = !!reply?.dropStr;
  switch (battle.type) {
    case BattleType.COMBAT_TYPE_JJC:
    case BattleType.COMBAT_TYPE_JJCDEF:
      if (params) arenaResult(view, params);
      break;
    case BattleType.COMBAT_TYPE_TOWER:
      towerResult(view, params, hasDrops);
      break;
    case BattleType.COMBAT_TYPE_JOBCHALLENGE:
      if (params) jobResult(view, params);
      break;
    case BattleType.COMBAT_TYPE_DEMON_ARMY:
      demonArmyResult(view, params);
      break;
    default: {
      const isNotCounted = battle.type === BattleType.COMBAT_TYPE_LEGION_BOSS && params === NOT_COUNTED;
      if (isNotCounted) view.setPage('c_reward', Outcome.NOT_COUNTED);
      else if (hasDrops) view.setPage('c_reward', Outcome.DROPS);
    }
  }
}

/** Shows the floors of the tower before and after the battle. `params` is "…:before:after". */
function towerResult(view: Window, params: string, hasDrops: boolean): void {
  view.setPage('c_reward', hasDrops ? Outcome.TOWER_WITH_DROPS : Outcome.TOWER_WITHOUT_DROPS);
  if (!params) return;
  const [, before, after] = params.split(':');
  const hasFloor = !!Number(before);
  view.getChild('text_floorBefore').text = hasFloor ? before : TemplateReader.getLanguageById(RESERVE_TEXT);
  view.getChild('text_floorAfter').text = after ?? '';
}

/** Shows the damage of this battle and the player's highest one. `params` is "damage,highest". */
function demonArmyResult(view: Window, params: string): void {
  view.setPage('c_reward', Outcome.DEMON_ARMY);
  const [damage, highestDamage] = params.split(',').map(Number);
  view.getChild('text_damage2').text = ComFunConfig.frameValue2(damage || 0);
  view.getChild('text_damage1').text = ComFunConfig.frameValue2(highestDamage || 0);
  const isNewRecord = damage === highestDamage;
  view.setPage('c_num', isNewRecord);
}

/** Shows the arena ranks before and after the battle, with their rewards. `params` is "…:…:before:after". */
function arenaResult(view: Window, params: string): void {
  const [, , rankBefore, rankAfter] = params.split(':').map((rank) => Number(rank) || UNRANKED);
  // Both functions write the rank as a number, or as a sign if the player has none.
  view.getChild('text_rankold').text = ArenaData.getIsBelongOhter(rankBefore);
  view.getChild('text_rankup').text = ArenaData.transRank(rankAfter);
  const rewardBefore = rewardOfRank(rankBefore);
  const rewardAfter = rewardOfRank(rankAfter);
  showRankReward(view.getChild('Com_value'), rewardBefore);
  showRankReward(view.getChild('Com_value_up'), rewardAfter);
  const hasRisen = rankAfter < rankBefore;
  const hasBetterReward = hasRisen && rewardAfter.amount !== rewardBefore.amount;
  if (hasBetterReward) view.setPage('c_reward', Outcome.BETTER_RANK_REWARD);
  else view.setPage('c_reward', hasRisen ? Outcome.BETTER_RANK : Outcome.SAME_RANK);
}

/** Shows the post that the player has won from another member of his legion. `params` is "old post:new post". */
function jobResult(view: Window, params: string): void {
  if (params === NOT_COUNTED) {
    view.setPage('c_reward', Outcome.NOT_COUNTED);
    return;
  }
  const [oldPost, newPost] = params.split(':');
  view.getChild('text_gz1').text = postName(oldPost);
  view.getChild('text_gz2').text = postName(newPost);
  // The legion still has to show the result of this contest.
  ManageBasis.classes.LegionData.inst.m_nLegionMyMarkFlag = true;
  view.setPage('c_reward', Outcome.LEGION_POST);
}

/** Daily reward for a rank in the arena. */
function rewardOfRank(rank: number): { item: string; amount: string | undefined } {
  const [, item, amount] = getReardByRank(rank);
  return { item, amount };
}

function showRankReward(place: RankReward, { item, amount }: ReturnType<typeof rewardOfRank>): void {
  place.getChild('title').text = amount ?? '';
  place.getChild('icon').url = ResConfig.getUItemIconUrl(item);
}

import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { clearHeroPortrait } from '../../core/heroPortrait';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { InstanceDWLogic } from './InstanceDWLogic';

/** A row of the table of fortresses. */
export type FortressRow = RowOf<typeof TemplateReader.FB_TEAM_WORD>;

const FIRST_REWARD_TEXT = 905022;
const REWARD_TEXT = 105410;
const ASSIST_REWARD_TEXT = 905055;
const SAVE_TEAM_TEXT = 905048;
const TEAM_SAVED_TEXT = 905049;

/** Pages of `c_state` for the card of a fortress. */
enum FortressPage {
  NEXT,
  LOCKED,
  CLEARED,
}

/** Pages of `c_btnShow`: only in the list of fortresses the card has buttons to join and to create a team. */
export enum CardPlace {
  LIST,
  TEAM_ROOM,
}

interface FortressCard {
  /** Power of the enemy, if members of the team have weakened it. */
  power?: number;
  /** The player cannot fight the enemy yet. Its figure stands still, and the card has a padlock. */
  isOutOfReach?: boolean;
}

/** Draws the enemy of a fortress with its power, and the rewards for beating it. */
export function showFortress(
  card: UiOf<'FuBen/assault_card'>,
  fortress: FortressRow,
  { power = fortress.power_show, isOutOfReach = false }: FortressCard = {},
): void {
  const { passID: highestWon = 0, mapInstance } = InstanceDWLogic.inst.m_data ?? {};
  const isWon = fortress.id <= highestWon;
  const enemy = mapInstance?.[fortress.id];
  const figure = card.getChild('com_monster').getChild('lod_monster');
  if (!enemy) clearHeroPortrait(figure);
  else if (isOutOfReach) showCalmHero(figure, enemy);
  else ComFunConfig.createHeroSpineAni(figure, null, enemy);
  card.getChild('text_name').text = fortress.name;
  card.getChild('text_lv').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + fortress.lv;
  card.getChild('text_power').text = ComFunConfig.frameValue2(power);
  const isWeakened = power < fortress.power_show;
  card.setPage('c_down', isWeakened);
  card.setPage('c_state', isOutOfReach ? FortressPage.LOCKED : pageOfFortress(fortress.id, highestWon));
  showFortressRewards(card, fortress, !isWon);
}

/** Shows a hero who moves calmly, or who stands still if he has no such animation. */
function showCalmHero(figure: UiObject, hero: string): void {
  const [isLively, isCalm] = [false, true];
  ComFunConfig.createHeroSpineAni(figure, null, hero, isLively, isCalm);
}

/** Shows what the player gets for a victory, which is more for the first one, and what he gets for helping others. */
function showFortressRewards(card: UiOf<'FuBen/assault_card'>, fortress: FortressRow, isFirstVictory: boolean): void {
  const { item: firstRewards, rewards_show: usualRewards, rewards_help: helpersRewards } = fortress;
  const reward = card.getChild('com_reward');
  reward.getChild('text_title').text = TemplateReader.getLanguageById(isFirstVictory ? FIRST_REWARD_TEXT : REWARD_TEXT);
  fillRewards(reward.getChild('lst_item'), isFirstVictory ? firstRewards : usualRewards);
  const helpersReward = card.getChild('com_reward_help');
  helpersReward.getChild('text_title').text = TemplateReader.getLanguageById(ASSIST_REWARD_TEXT);
  fillRewards(helpersReward.getChild('lst_item'), helpersRewards);
}

/** The player conquers the fortresses in the order of their ids. */
function pageOfFortress(id: number, highestWon: number): FortressPage {
  if (id <= highestWon) return FortressPage.CLEARED;
  return id === highestWon + 1 ? FortressPage.NEXT : FortressPage.LOCKED;
}

/** Opens the team window for joint assaults. The player needs a team before he enters a room. */
export function setUpAssaultTeam(onSaved?: () => void): void {
  openPanel(PanelManageIdx.HERO_TEAM_WND, {
    nFormationID: BattleType.COMBAT_TYPE_FB_DW,
    aryHero: heroCandidates(),
    nCombatBtnLangId: SAVE_TEAM_TEXT,
    hCallback: Callback.of(null, () => {
      prompt(TEAM_SAVED_TEXT);
      onSaved?.();
    }),
  });
}

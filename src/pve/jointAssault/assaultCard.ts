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
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { InstanceDWLogic } from './InstanceDWLogic';

export type PassRow = RowOf<typeof TemplateReader.FB_TEAM_WORD>;

const FIRST_REWARD_TEXT = 905022;
const REWARD_TEXT = 105410;
const ASSIST_REWARD_TEXT = 905055;
const SAVE_TEAM_TEXT = 905048;
const TEAM_SAVED_TEXT = 905049;
const NEXT = 0;
const LOCKED = 1;
const CLEARED = 2;

/**
 * Draws the enemy of a fortress and its rewards. With `waits` the enemy's figure stands still, because the player
 * cannot fight it yet.
 */
export function showPass(
  card: UiOf<'FuBen/assault_card'>,
  pass: PassRow,
  power = pass.power_show,
  waits = false,
): void {
  const data = InstanceDWLogic.inst.m_data;
  const won = data?.passID ?? 0;
  const chief = data?.mapInstance[pass.id];
  const place = card.getChild('com_monster').getChild('lod_monster');
  if (chief) ComFunConfig.createHeroSpineAni(place, null, chief, !waits, waits);
  else clearHeroPortrait(place);
  card.getChild('text_name').text = pass.name;
  card.getChild('text_lv').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + pass.lv;
  card.getChild('text_power').text = ComFunConfig.frameValue2(power);
  card.setPage('c_down', power < pass.power_show);
  card.setPage('c_state', pass.id <= won ? CLEARED : pass.id === won + 1 ? NEXT : LOCKED);
  const isFirst = pass.id > won;
  const reward = card.getChild('com_reward');
  reward.getChild('text_title').text = TemplateReader.getLanguageById(isFirst ? FIRST_REWARD_TEXT : REWARD_TEXT);
  fillRewards(reward.getChild('lst_item'), isFirst ? pass.item : pass.rewards_show);
  const help = card.getChild('com_reward_help');
  help.getChild('text_title').text = TemplateReader.getLanguageById(ASSIST_REWARD_TEXT);
  fillRewards(help.getChild('lst_item'), pass.rewards_help);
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

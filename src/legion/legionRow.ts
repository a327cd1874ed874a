import { ComFunConfig } from '../core/ComFunConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { medalPage } from '../ui/widgets/medals';
import { LegionData } from './LegionData';
import type { LegionListData } from './LegionListData';
import { LegionLogic } from './LegionLogic';
import { LegionNameForm } from './legionNames';
import { isOfOwnServer } from './LegionFilter';

// A legion in the list of all legions. The first row can be the NPC legion, which no player can join.

const APPLY_TEXT = 105201;
const WITHDRAW_TEXT = 105531;
const JOIN_TEXT = 105532;
const NPC_TALK_TEXT = 105639;
const NPC_LEVEL_TEXT = 601536;
const NPC_MEMBERS_TEXT = 601537;
const NPC_FAME_TEXT = 601701;

const GUARDIAN_HERO = 40001;

/** Page of the controller `c_rank` for the NPC legion, which has no rank. */
const NPC_RANK = 4;
/** Page of the controller `c_parity` for the NPC legion. */
const NPC_BACKGROUND = 2;

/** Pages of the controller `status`: the button or the text at the end of a legion's row. */
export enum Status {
  APPLY,
  APPLIED,
  JOIN,
  OWN,
  /** Neither a button nor a text. */
  NONE,
  FULL,
  NPC,
}

export type LegionRow = UiOf<'Legion/legion_row'>;

interface Options {
  status: Status;
  isHighlighted: boolean;
  /** Called when the player taps the button of the row. */
  press: () => void;
}

/** Draws the NPC legion. Its button only explains that players cannot join it. */
export function drawNpcLegion(item: LegionRow): void {
  const npc = SysGameConfig.NPC_LEGION_UID;
  item.getChild('lod_bg').url = ResConfig.LEGION_LIST_BG;
  item.getChild('lod_bg').visible = true;
  // Rows are reused: remove the marks of the legion that this row has shown before.
  for (const mark of ['c_type', 'c_screen', 'c_KX'] as const) item.setPage(mark, false);
  item.setPage('c_rank', NPC_RANK);
  item.setPage('c_parity', NPC_BACKGROUND);
  item.setPage('status', Status.NPC);
  item.getChild('text_level').text = TemplateReader.getLanguageById(NPC_LEVEL_TEXT);
  item.getChild('text_fame').text = TemplateReader.getLanguageById(NPC_FAME_TEXT);
  item.getChild('text_player_number').text = TemplateReader.getLanguageById(NPC_MEMBERS_TEXT);
  item.getChild('text_name').text = LegionLogic.formatLegionName(npc, LegionNameForm.TAG_AND_NAME);
  item.getChild('text_boss_name').text = LegionData.getLegionSimpleInfo(npc)!.leaderName;
  const [neededLevel, neededPower] = [0, 0];
  drawLimits(item, neededLevel, neededPower);
  drawButton(item, JOIN_TEXT, explainNpcLegion);
}

/** Draws a player's legion with its requirements for new members. */
export function drawLegion(
  row: LegionListData,
  index: number,
  item: LegionRow,
  { status, isHighlighted, press }: Options,
): void {
  // A player who looks for a legion sees which ones belong to other servers.
  const isOfOtherServer = !LegionData.isHaveLegion() && !isOfOwnServer(row);
  const fame = TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, row.m_fame);
  item.name = `legion_${row.m_nUID}`;
  item.getChild('lod_bg').visible = false;
  item.setPage('c_type', isOfOtherServer);
  item.setPage('c_rank', medalPage(index + 1));
  item.setPage('c_parity', index % 2);
  item.setPage('c_screen', row.m_bApplyApproval);
  item.getChild('text_rank').text = String(index + 1);
  item.getChild('text_level').text = String(row.m_nLv);
  item.getChild('text_fame').text = fame?.fame ?? '–';
  item.getChild('text_name').text = ComFunConfig.getFormatName(row.m_strFlagName, row.m_strName);
  item.getChild('text_boss_name').text = row.m_strLeaderName;
  item.getChild('text_player_number').text = `${row.m_nPlayerNum}/${capacity(row)}`;
  drawLimits(item, row.m_nLimitLv, row.m_nLimitPower);

  item.setPage('status', status);
  drawButton(item, buttonTitle(status), press, isHighlighted);
  // Shows the badges of the leader's VIP membership on the publishing platform.
  ComFunConfig.updateBlueVipObj(item, row.nKXBlueStr);
}

function drawLimits(item: LegionRow, level: number, power: number): void {
  item.getChild('text_limit_level').text = TemplateReader.getLanguageById(Text.LEVEL_FROM) + level;
  item.getChild('text_limit_power').text =
    TemplateReader.getLanguageById(Text.POWER_FROM) + ComFunConfig.frameValue(power);
}

function drawButton(item: LegionRow, title: TextId, press: () => void, isHighlighted = false): void {
  const button = item.getChild('ckb_apply');
  button.title = TemplateReader.getLanguageById(title);
  button.setPage('c_ani', isHighlighted);
  button.offAll(button);
  button.onClick(button, press);
}

function explainNpcLegion(): void {
  openPanel(PanelManageIdx.GUIDE_DIALOG_TALK, {
    heroid: GUARDIAN_HERO,
    talk: TemplateReader.getLanguageById(NPC_TALK_TEXT),
    isNeedClosk: true,
  });
}

const capacity = ({ m_nLv }: LegionListData) =>
  TemplateReader.getTemplateById(TemplateReader.FACTION_LV, m_nLv)?.max ?? 0;
export const hasRoom = (row: LegionListData) => row.m_nPlayerNum < capacity(row);

function buttonTitle(status: Status): TextId {
  if (status === Status.APPLIED) return WITHDRAW_TEXT;
  return status === Status.JOIN ? JOIN_TEXT : APPLY_TEXT;
}

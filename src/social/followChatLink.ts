import { CityWarLogic } from '../citywar/CityWarLogic';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { ManageBasis } from '../core/ManageBasis';
import { cityName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { BagLogic } from '../items/BagLogic';
import { LegionData } from '../legion/LegionData';
import { LegionTab } from '../legion/legionPages';
import { CharData } from '../player/CharData';
import { setUpAssaultTeam } from '../pve/jointAssault/assaultCard';
import { InstanceDWLogic, INVITED } from '../pve/jointAssault/InstanceDWLogic';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { CityData } from '../worldmap/CityData';
import { CityState } from '../worldmap/cityRules';
import { WorldMapData } from '../worldmap/WorldMapData';
import { canGoToCity, showCity } from '../worldmap/goToCity';
import type { ChatInfo } from './ChatInfo';
import { EQUIPMENT_CARD, EXCHANGE, HERO_CARD, readLinkValue, TROOP_CARD } from './chatLinks';
import { ChatLogic } from './ChatLogic';
import { followMapLink } from './followMapLink';
import { MessageBoxKind } from '../core/MessageBoxKind';

const NEEDS_LEVEL_TEXT = 905042;
const STAGES_BEFORE_TEXT = 905036;
const EXCHANGE_QUESTION_TEXT = 110191;
/**
 * Link id of a planned crusade (an attack by the members of one legion). Only members of the legion that plans the
 * crusade can open the link.
 */
const PLANNED_CRUSADE = 67;
const CRUSADE_IS_OVER_TEXT = 503074;
const NOT_NOW_TEXT = 601860;

type Follow = (values: number[], line: ChatInfo, chat: ComponentBasis) => void;

const toCell: Follow = ([x, y, map = 0], _line, chat) => {
  if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.RMAP)) return;
  chat.closeInterface();
  followMapLink(`${map}:${x},${y}`);
};

const toCity: Follow = ([cityId], _line, chat) => {
  if (!WorldMapData.JudgeCityJump(cityId)) {
    prompt(Text.CLEAR_STAGE_FIRST, cityName(cityId));
    return;
  }
  chat.closeInterface();
  showCity(cityId);
};

const toCityWar: Follow = ([cityId], { nLinkID }, chat) => {
  if ((nLinkID === 27 || nLinkID === 28) && !LegionData.isHaveLegion()) return;
  chat.closeInterface();
  ManageBasis.PanelManage.Jump('3:0', `city:${cityId},flashcity:btn_war`);
};

const exchange: Follow = ([uid, , givenId, given, , askedId, asked, end], line) => {
  if (ChatLogic.mapItemExchangeUid.has(String(uid)) || line.nPlayerUID === CharData.playerUid || end <= CharData.time)
    return;
  const named = (id: number, count: number) => {
    const item = TemplateReader.getTemplateById('Item', id)!;
    return [ResConfig.getTxtQulityColor(item.quality), item.name, count];
  };
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: ComFunConfig.getLanguageById(EXCHANGE_QUESTION_TEXT, ...named(askedId, asked), ...named(givenId, given)),
    okHandler: Callback.of(null, () => BagLogic.sendExchangeItem(uid)),
  });
};

/** Accepts an invitation to a joint assault. */
const toTeam: Follow = ([roomID, passID], _line, chat) => {
  if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.INSTANCE_DW)) return;
  const { m_data } = InstanceDWLogic.inst;
  const pass = TemplateReader.getTemplateById(TemplateReader.FB_TEAM_WORD, passID);
  if (!pass || !m_data) return;
  if (CharData.lv < pass.userLv && passID > m_data.passID) prompt(NEEDS_LEVEL_TEXT, pass.userLv);
  else if (passID > m_data.passID + 1) prompt(STAGES_BEFORE_TEXT);
  else if (m_data.ownRoom && m_data.ownRoom.roomUID !== roomID) prompt(Text.IN_ANOTHER_TEAM);
  else {
    chat.closeInterface();
    const open = () => {
      openPanel(PanelManageIdx.INSTANCE_DW, { param: INVITED });
      if (!m_data.ownRoom) openPanel(PanelManageIdx.INSTANCE_DW_TEAM_LIST, { roomID, passID, isOut: true });
    };
    if (InstanceDWLogic.isNullTeam()) setUpAssaultTeam(open);
    else open();
  }
};

/** Shows the city of a legion's rally on the legion's map. If the rally is over, only a message appears. */
const toRally: Follow = ([cityId], _line, chat) => {
  if (CityData.inst.getCityInfo(cityId)?.m_nFire !== 1) return prompt(Text.RALLY_IS_OVER);
  chat.closeInterface();
  openPanel(PanelManageIdx.LEGION_INFO_DLG, { tab: LegionTab.MAP, tabParam: cityId });
};

/** Opens the plan of a crusade that has not begun, or the city war of a running crusade. */
const toCrusade: Follow = ([cityId, legion, start], { nLinkID }, chat) => {
  if (nLinkID === PLANNED_CRUSADE && legion !== LegionData.inst.legionID) return;
  if (CharData.time >= LegionData.getTFMaxEndTime(start)) return prompt(CRUSADE_IS_OVER_TEXT);
  const city = CityData.inst.getCityInfo(cityId);
  if (CharData.time < start) {
    if (!LegionData.isHaveLegion() || LegionData.inst.legionID !== legion) return prompt(NOT_NOW_TEXT);
    openPanel(PanelManageIdx.LEGION_TF, { tab: cityId });
  } else if (city && city.m_nState !== CityState.PROTECTED) {
    chat.closeInterface();
    CityWarLogic.cityWarEnter(cityId);
  } else prompt(NOT_NOW_TEXT);
};

const FOLLOW: Record<number, Follow> = {
  1: ([LegionID], _line, chat) => {
    if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.LEGION)) return;
    chat.closeInterface();
    openPanel(PanelManageIdx.LEGION_LIST_WND, { LegionID });
  },
  2: toCell,
  11: toCell,
  100: toCell,
  [HERO_CARD]: ([playerUID, heroUID]) => ChatLogic.sendViewHeroInfo({ playerUID, heroUID }),
  [TROOP_CARD]: ([playerUID, soldierUID]) => ChatLogic.sendViewSoldierInfo({ playerUID, soldierUID }),
  [EQUIPMENT_CARD]: ([playerUID, itemUID]) => ChatLogic.sendViewItemInfo({ playerUID, itemUID }),
  7: toRally,
  [PLANNED_CRUSADE]: toCrusade,
  68: toCrusade,
  71: toCrusade,
  12: toTeam,
  70: toTeam,
  13: toCity,
  15: toCity,
  26: (_values, _line, chat) => {
    if (!LegionData.isHaveLegion()) return;
    chat.closeInterface();
    openPanel(PanelManageIdx.LEGION_INTERIOR_GIFT);
  },
  27: toCityWar,
  28: toCityWar,
  104: toCityWar,
  105: toCityWar,
  [EXCHANGE]: exchange,
};

/** Runs the action of a message's link, for example opens a panel or a city. */
export function followChatLink(line: ChatInfo, chat: ComponentBasis): void {
  const values = readLinkValue(line.nLinkID, line.strLinkValue);
  if (line.nLinkID <= 0 || !values) return;
  const row = TemplateReader.getTemplateById(TemplateReader.CHAT_LINK, line.nLinkID);
  const follow = FOLLOW[line.nLinkID];
  if (follow) follow(values, line, chat);
  else if (row?.panel) ManageBasis.PanelManage.Jump(row.panel, row.pl_param, chat);
}

/** Shows the city whose name the player has tapped in a message. */
export function followCityLink(target: string, chat: ComponentBasis): void {
  const cityId = Number(target);
  if (!canGoToCity(cityId)) return;
  chat.closeInterface();
  showCity(cityId);
}

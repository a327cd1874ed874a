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
import { ChatLink, readLinkValue } from './chatLinks';
import { ChatLogic } from './ChatLogic';
import { followMapLink } from './followMapLink';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { sendViewHeroInfo, sendViewSoldierInfo, sendViewItemInfo } from './viewBelongings';

// What happens when the player taps a chat message with a link. A link has an id, which says what it is about
// (`ChatLink`), and a value with numbers separated by colons. For a crusade (a planned attack on a city by a legion),
// the value is "city:legion:start time".

const NEEDS_LEVEL_TEXT = 905042;
const STAGES_BEFORE_TEXT = 905036;
const EXCHANGE_QUESTION_TEXT = 110191;
const CRUSADE_IS_OVER_TEXT = 503074;
const NOT_NOW_TEXT = 601860;

type Follow = (values: number[], line: ChatInfo, chat: ComponentBasis) => void;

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

// Actions of the links. `FOLLOW` below lists them by the id of the link.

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
  const isForLegion = nLinkID === ChatLink.CITY_WAR || nLinkID === ChatLink.CITY_WAR_2;
  if (isForLegion && !LegionData.isHaveLegion()) return;
  chat.closeInterface();
  ManageBasis.PanelManage.Jump('3:0', `city:${cityId},flashcity:btn_war`);
};

/** Asks whether to accept an exchange offer. Does nothing if the offer is the player's own, accepted or too old. */
const exchange: Follow = ([uid, , givenId, given, , askedId, asked, end], line) => {
  const isAccepted = ChatLogic.mapItemExchangeUid.has(String(uid));
  const isOwn = line.nPlayerUID === CharData.playerUid;
  if (isAccepted || isOwn || end <= CharData.time) return;
  /** Colour, name and count of an item, as the question shows them. */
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
  const { passID: lastStageWon, ownRoom } = m_data;
  if (CharData.lv < pass.userLv && passID > lastStageWon) prompt(NEEDS_LEVEL_TEXT, pass.userLv);
  else if (passID > lastStageWon + 1) prompt(STAGES_BEFORE_TEXT);
  else if (ownRoom && ownRoom.roomUID !== roomID) prompt(Text.IN_ANOTHER_TEAM);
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
  const isRallyOn = CityData.inst.getCityInfo(cityId)?.m_nFire === 1;
  if (!isRallyOn) return prompt(Text.RALLY_IS_OVER);
  chat.closeInterface();
  openPanel(PanelManageIdx.LEGION_INFO_DLG, { tab: LegionTab.MAP, tabParam: cityId });
};

/** Opens the plan of a crusade that has not begun, or the city war of a running crusade. */
const toCrusade: Follow = ([cityId, legion, start], { nLinkID }, chat) => {
  const isOwnLegion = legion === LegionData.inst.legionID;
  if (nLinkID === ChatLink.PLANNED_CRUSADE && !isOwnLegion) return;
  if (CharData.time >= LegionData.getTFMaxEndTime(start)) return prompt(CRUSADE_IS_OVER_TEXT);
  const city = CityData.inst.getCityInfo(cityId);
  const hasBegun = CharData.time >= start;
  if (!hasBegun) {
    if (!LegionData.isHaveLegion() || !isOwnLegion) return prompt(NOT_NOW_TEXT);
    openPanel(PanelManageIdx.LEGION_TF, { tab: cityId });
  } else if (city && city.m_nState !== CityState.PROTECTED) {
    chat.closeInterface();
    CityWarLogic.cityWarEnter(cityId);
  } else prompt(NOT_NOW_TEXT);
};

/** Actions by the id of the link. Other links open the panel that the table names. */
const FOLLOW: Record<number, Follow> = {
  [ChatLink.LEGION]: ([LegionID], _line, chat) => {
    if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.LEGION)) return;
    chat.closeInterface();
    openPanel(PanelManageIdx.LEGION_LIST_WND, { LegionID });
  },
  [ChatLink.PLACE]: toCell,
  [ChatLink.MONSTER]: toCell,
  [ChatLink.PLACE_2]: toCell,
  [ChatLink.HERO]: ([playerUID, heroUID]) => sendViewHeroInfo({ playerUID, heroUID }),
  [ChatLink.TROOP]: ([playerUID, soldierUID]) => sendViewSoldierInfo({ playerUID, soldierUID }),
  [ChatLink.EQUIPMENT]: ([playerUID, itemUID]) => sendViewItemInfo({ playerUID, itemUID }),
  [ChatLink.RALLY]: toRally,
  [ChatLink.PLANNED_CRUSADE]: toCrusade,
  [ChatLink.CRUSADE]: toCrusade,
  [ChatLink.CALL_TO_CRUSADE]: toCrusade,
  [ChatLink.ASSAULT]: toTeam,
  [ChatLink.ASSAULT_OF_LEGION]: toTeam,
  [ChatLink.CITY]: toCity,
  [ChatLink.CITY_2]: toCity,
  [ChatLink.LEGION_GIFT]: (_values, _line, chat) => {
    if (!LegionData.isHaveLegion()) return;
    chat.closeInterface();
    openPanel(PanelManageIdx.LEGION_INTERIOR_GIFT);
  },
  [ChatLink.CITY_WAR]: toCityWar,
  [ChatLink.CITY_WAR_2]: toCityWar,
  [ChatLink.CALL_TO_ATTACK]: toCityWar,
  [ChatLink.CALL_TO_DEFENCE]: toCityWar,
  [ChatLink.EXCHANGE]: exchange,
};

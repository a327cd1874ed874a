import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { LegionData } from '../../legion/LegionData';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { Side, WarType } from '../../worldmap/cityRules';
import { CityWarConfig } from '../CityWarLogic';
import type { CityWarData } from './CityWarData';

// Who may join the war for a city, and what he should know before.

/** How the player's legion stands to a city; pages of "c_state". */
export enum Standing {
  OPEN,
  NO_ROOM,
  MAY_TAKE,
  NO_LEGION,
  OWN,
  NO_ROAD,
}

const [YOURS, OTHER_SIDE, AUTOMATIC_THERE, UNDER_WAY, ENDS_SOON] = [501057, 501125, 503145, 501126, 501128] as const;
const [TRUCE_RULES, NO_ROOM_LEFT, NO_ROAD_THERE, NPCS_COME] = [503009, 503014, 503015, 503022] as const;
/** States of an attack of the land itself. */
const [FOUGHT, NEARLY_OVER] = [2, 4] as const;

export function standingOf(cityId: number, city: CityCellData | null): Standing {
  if (!city || !CityData.isNormalCity(cityId) || !ManageBasis.FunctionManage.IsOpen(FunctionManageIdx.LEGION))
    return Standing.OPEN;
  if (!LegionData.isHaveLegion()) return Standing.NO_LEGION;
  if (city.isMyLegion()) return Standing.OWN;
  if (!CityData.inst.isDominate(cityId)) return Standing.NO_ROOM;
  return CityData.inst.isCityRoute(cityId) ? Standing.MAY_TAKE : Standing.NO_ROAD;
}

/** Why the player cannot join the attackers; `npcs` is the state of the land's own attack. */
export function attackRefusal({ myType }: CityWarData, city: CityCellData | null, npcs: number): TextId | null {
  if (npcs === NEARLY_OVER) return ENDS_SOON;
  if (npcs >= FOUGHT) return UNDER_WAY;
  if (myType === Side.DEFENCE) return city?.isMyLegion() ? YOURS : OTHER_SIDE;
  return !myType && city?.getMyAutoGropsNumber() ? AUTOMATIC_THERE : null;
}

interface Warning {
  popupID: number;
  content: string;
}

/** What an attacker is asked before he sends anybody, or null; false when a truce forbids it. */
export function attackWarning(cityId: number, city: CityCellData | null, war: CityWarData): Warning | null | false {
  if (!CityData.getTruceState()) {
    prompt(TRUCE_RULES, ...[Setting.TRUCE_BEGINS, Setting.TRUCE_ENDS].map((id) => TemplateReader.getGameConfig(id)));
    return false;
  }
  const standing = standingOf(cityId, city);
  const hasLegion = LegionData.isHaveLegion();
  if (hasLegion && !CityData.inst.isDominate(cityId)) {
    const content = TemplateReader.getLanguageById2(NO_ROOM_LEFT, city?.m_temCity?.cityType ?? 0);
    return { popupID: MessageBoxID.CITY_NUMBER_FULL, content };
  }
  if (hasLegion && !CityData.inst.isCityRoute(cityId))
    return { popupID: MessageBoxID.LEGION_DOMINATE, content: TemplateReader.getLanguageById(NO_ROAD_THERE) };
  const left = Math.ceil(war.timeLeft - TimeUtil.curStimeStamp);
  const { TIME_CLEAN, TIME_AlERT_BEFORE_BATTLE } = CityWarConfig;
  const isNear = left > TIME_CLEAN && left < TIME_CLEAN + TIME_AlERT_BEFORE_BATTLE;
  if (standing !== Standing.MAY_TAKE || war.warType !== WarType.NPC || !isNear) return null;
  const content = TemplateReader.getLanguageById2(NPCS_COME, TimeUtil.getTimeStr(left, TimeUtil.hms));
  return { popupID: MessageBoxID.CITYWAR_BEFORE_BATTLE, content };
}

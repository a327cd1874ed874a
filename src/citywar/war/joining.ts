import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { MessageBoxID } from '../../core/MessageBoxID';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { LegionData } from '../../legion/LegionData';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CitySize, CityState, Side, WarType } from '../../worldmap/cityRules';
import { CityWarLogic, NpcAttack } from '../CityWarLogic';
import type { CityWarData } from './CityWarData';
import { ManageBasis } from '../../core/ManageBasis';
import { isCrusade } from './crusadeWar';

// Rules for joining a city war, and the warnings before an attack. `sideRefusal` depends only on the player's legion and the
// state of the city. `joinRefusal` also considers the side that he has joined already, and attacks by NPC armies.

/** Whether the player's legion can take a city. The values are pages of `c_state`. */
enum Standing {
  /** The question does not arise: the city is only attacked in crusades, or legions are not unlocked yet. */
  OPEN,
  /** The legion already holds as many cities as it may. */
  NO_ROOM,
  MAY_TAKE,
  NO_LEGION,
  OWN,
  /** No road leads here from the legion's cities. */
  NO_ROAD,
}

const YOURS_TEXT = 501057;
const OTHER_SIDE_TEXT = 501125;
const AUTOMATIC_THERE_TEXT = 503145;
const ENDS_SOON_TEXT = 501128;
const NPCS_COME_TEXT = 503022;
export const ATTACKS_ALREADY_TEXT = 501058;
const OWN_CITY_TEXT = 503151;
const OTHERS_CITY_TEXT = 503063;

/**
 * Whether the defenders are the player's side, which all windows show in blue. `side`: the side that he has joined. If he
 * only watches, he is for the city of his legion, and otherwise for the attackers.
 */
export const isForDefenders = (side: Side, city: CityCellData | null | undefined): boolean =>
  side === Side.DEFENCE || (side === Side.NONE && !!city?.isMyLegion());

export const isAtWar = (city: CityCellData | null): boolean => (city?.m_nState ?? 0) >= CityState.FOUGHT_FOR;

/**
 * Whether the player's legion can take a city. `wars`: other wars of the legion. Their cities count as its own, because
 * the legion may have won them when this war is decided.
 */
export function standingOf(cityId: number, city: CityCellData | null, wars: readonly CityCellData[] = []): Standing {
  if (!city || !CityData.isNormalCity(cityId) || !FunctionManage.inst.IsOpen(FunctionManageIdx.LEGION))
    return Standing.OPEN;
  if (!LegionData.isHaveLegion()) return Standing.NO_LEGION;
  if (city.isMyLegion()) return Standing.OWN;
  if (!CityData.inst.isDominate(cityId, wars)) return Standing.NO_ROOM;
  return CityData.inst.isCityRoute(cityId, wars) ? Standing.MAY_TAKE : Standing.NO_ROAD;
}

/**
 * Why the player cannot join a side; null if he can. `legion`: name to insert into the text. `npcAttack`: whether an NPC
 * army attacks the city too.
 */
export function joinRefusal(
  side: Side,
  war: CityWarData,
  city: CityCellData | null,
  npcAttack: NpcAttack,
): { text: TextId; legion?: string } | null {
  const { myType: joinedSide } = war;
  const isNpcArmyNear = npcAttack >= NpcAttack.SOON;
  if (side === Side.ATTACK) {
    if (npcAttack === NpcAttack.ENDS) return { text: ENDS_SOON_TEXT };
    if (isNpcArmyNear) return { text: Text.LAND_ATTACKS_SOON };
    if (joinedSide === Side.DEFENCE) return { text: city?.isMyLegion() ? YOURS_TEXT : OTHER_SIDE_TEXT };
    const hasAutomaticGroupsHere = !!city?.getMyAutoGropsNumber();
    if (!joinedSide && hasAutomaticGroupsHere) return { text: AUTOMATIC_THERE_TEXT };
  }
  // Crusades have their own rules (`canJoinCrusade`).
  const text = joinedSide || isCrusade(war) ? null : sideRefusal(side, city);
  if (text) return { text };

  // During a season, only the city's own legion defends it against an NPC army.
  const isSeason = !!ManageBasis.CrossServerLogic?.isCrossService();
  const joinsAgainstNpcs = side !== Side.ATTACK && isNpcArmyNear;
  if (!joinsAgainstNpcs || !isSeason) return null;
  const isOtherLegionsCity = city?.isPlayerCity() && !city.isMyLegion();
  if (!city || !isOtherLegionsCity) return null;
  const owner = LegionData.getLegionSimpleInfo(city.m_nLegionID);
  return owner ? { text: OTHERS_CITY_TEXT, legion: owner.strName } : null;
}

/** Id of the text that explains why the player cannot join a side, whichever group he sends; null if he can. */
export function sideRefusal(side: Side, city: CityCellData | null): TextId | null {
  if (!city) return null;
  if (!LegionData.isHaveLegion()) return Text.JOIN_LEGION_FIRST;
  return side === Side.ATTACK ? refusalToAttack(city) : refusalToDefend(city);
}

const isLegionWar = ({ m_nState, m_nWarType }: CityCellData): boolean =>
  m_nState >= CityState.DECLARED && m_nWarType === WarType.LEGION;

/**
 * After a war, a city is protected for some time. A large city can be attacked only after war has been declared on it,
 * and then only by the legion that has declared it.
 */
function refusalToAttack(city: CityCellData): TextId | null {
  if (city.isMyLegion()) return OWN_CITY_TEXT;
  if (isLegionWar(city) && !city.isAttackedByMyLegion()) return Text.OTHERS_WAR;
  if (city.m_nState === CityState.PROTECTED) return Text.CITY_PROTECTED;
  const mustDeclareWar = city.m_nState === CityState.PEACE && city.getCityType() === CitySize.LARGE;
  return mustDeclareWar ? Text.NOT_DECLARED : null;
}

/** Every legion may defend a city against an NPC army, but only the city's own legion defends it against other legions. */
function refusalToDefend(city: CityCellData): TextId | null {
  if (city.isMyLegion() || city.m_nWarType === WarType.NPC) return null;
  if (!isLegionWar(city)) return Text.NO_WAR_HERE;
  return city.isAttackedByMyLegion() ? ATTACKS_ALREADY_TEXT : Text.OTHERS_WAR;
}

interface Warning {
  popupID: number;
  content: string;
}

/**
 * Warning that the player must confirm before he attacks: his legion could not keep the city, or an NPC army will soon
 * attack it too. Null if there is nothing to warn of.
 */
export function attackWarning(cityId: number, city: CityCellData | null, war: CityWarData): Warning | null {
  const otherWarsOfLegion = CityData.inst.warsBefore(cityId);
  switch (standingOf(cityId, city, otherWarsOfLegion)) {
    case Standing.NO_ROOM: {
      const content = TemplateReader.getLanguageById2(Text.SEND_THOUGH_FULL, city?.m_temCity?.cityType);
      return { popupID: MessageBoxID.CITY_NUMBER_FULL, content };
    }
    case Standing.NO_ROAD:
      return { popupID: MessageBoxID.LEGION_DOMINATE, content: TemplateReader.getLanguageById(Text.SEND_WITHOUT_ROAD) };
    case Standing.MAY_TAKE:
      return npcWarning(war);
    default:
      return null;
  }
}

/** Warning that an NPC army will soon attack the city. */
function npcWarning(war: CityWarData): Warning | null {
  const now = TimeUtil.curStimeStamp;
  if (CityWarLogic.geNpcAtkState(war, now) !== NpcAttack.ALERT) return null;
  const remainingTime = TimeUtil.getTimeStr(Math.ceil(war.timeLeft - now), TimeUtil.hms);
  const content = TemplateReader.getLanguageById2(NPCS_COME_TEXT, remainingTime);
  return { popupID: MessageBoxID.CITYWAR_BEFORE_BATTLE, content };
}

import { ComFunConfig } from '../core/ComFunConfig';
import { ManageBasis } from '../core/ManageBasis';
import { ResConfig } from '../core/ResConfig';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiLoader } from '../engine/ui/UiLoader';
import type { CityCellData } from '../worldmap/CityCellData';
import { LegionData } from './LegionData';

/** Forms of a legion's name, for example "[S12][ABC]Eagles" of server 12. The server is shown only in a season. */
export enum LegionNameForm {
  SERVER_TAG_AND_NAME,
  SERVER_AND_NAME,
  TAG_AND_NAME,
  ONLY_TAG,
}

const DEFAULT_SIGN_COLOUR = '#f1d7cf';
const COLOUR = /^(#|0x)?([\da-f]{3}){1,2}$/i;
/** Pages of the controller `type` of a flag. */
enum FlagPage {
  ORDINARY,
  KING,
  NPC = 4,
  MARKED = 7,
}

/** Name of a legion for lists; '' for an unknown legion. */
export function formatLegionName(uid: number, form: LegionNameForm = LegionNameForm.SERVER_TAG_AND_NAME): string {
  const legion = LegionData.getLegionSimpleInfo(uid);
  if (!legion) return '';
  const tag = legion.strIconName ? `[${legion.strIconName}]` : '';
  const server = ManageBasis.CrossServerLogic.isCrossService() ? `[S${legion.serverId}]` : '';
  if (form === LegionNameForm.ONLY_TAG) return tag;
  if (form === LegionNameForm.TAG_AND_NAME) return ComFunConfig.getFormatName(legion.strIconName, legion.strName);
  if (form === LegionNameForm.SERVER_AND_NAME) return server + legion.strName;
  return server + tag + legion.strName;
}

export function formatLegionFlagName(name: string, flag = ''): string {
  return ComFunConfig.getFormatName(flag, name);
}

function flagPage(legionUid: number): FlagPage {
  const legion = LegionData.getLegionSimpleInfo(legionUid);
  if (legion?.isKing) return FlagPage.KING;
  return legion?.isNpc ? FlagPage.NPC : FlagPage.ORDINARY;
}

/** Value of `onMap` for `updateLeginFlag`: the flag is shown in a window. */
export const IN_WINDOW = false;

/**
 * Draws a flag from "background:sign:colour". With `legionUid`, the flag also shows whether its legion is the king's,
 * and on a map whether it is the player's own. `marked` shows a special mark instead of the king's. An empty `flag`
 * changes nothing.
 */
export function updateLeginFlag(
  component: UiComponent,
  flag: string,
  onMap = false,
  legionUid = 0,
  marked = false,
): void {
  if (!flag) return;
  if (legionUid > 0) {
    component.setPage('type', marked ? FlagPage.MARKED : flagPage(legionUid));
    if (onMap) component.setPage('c_self', legionUid === LegionData.inst.legionID);
  }
  const [background, sign, colour] = flag.split(':');
  component.getChild('lod_icon').icon = onMap
    ? ResConfig.getLegionMapFlag(background)
    : ResConfig.getLegionFlag(background);
  const signPicture = component.findChild('lod_sign') as UiLoader;
  signPicture.icon = ResConfig.getLegionFlagIcon(sign);
  // The colour may be missing.
  signPicture.color = COLOUR.test(colour) ? colour : DEFAULT_SIGN_COLOUR;
}

/**
 * The castle of a city, with roofs in the colour of its owner's flag. `flag` ("background:sign:colour") is that of the
 * legion, or in a contest between servers that of the server.
 */
export function castlePicture(
  city: CityCellData,
  flag = LegionData.getLegionSimpleInfo(city.m_nLegionID)?.strFlagInfo,
): string {
  const [background] = flag?.split(':') ?? [];
  // There are castles only for flags that a legion can choose. Computer players may have others.
  if (!background || !LegionData.getFlagID().includes(background))
    return ResConfig.getCityIconByID(city.m_nCityID, city.look);
  return ResConfig.getLegionMapCityIcon(city.m_temCity?.cityType ?? 1, background);
}

import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { QF_Window } from '../framework/QF_Window';
import { ResConfig } from '../../core/ResConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { openPanel } from '../../core/openPanel';
import { prompt } from '../../core/prompt';
import { Text } from '../../core/texts';

// The table of notices: the picture of each notice, the game feature that it needs, and what a tap on it opens.

export type NoticeRow = RowOf<typeof TemplateReader.NOTICE>;

const LEGION_MAP_TAB = 1;
const OTHER_LEGION_TEXT = 601243;
const LEGION_RALLY_NOTICE = 1002;
const CITY_WAR_NOTICES = [1010, 1017, 1018, 1020];

/** Whether the player has not unlocked the feature that the notice is about. `openlv` is then "fun:" and its id. */
export function isAboutLockedFeature({ openlv }: NoticeRow): boolean {
  return openlv.startsWith('fun:') && !FunctionManage.inst.IsOpenEx(openlv);
}

/** Picture of a notice. Without one of its own, a notice about a game feature has the picture of this feature. */
export function iconOf({ icon, openlv }: NoticeRow): string {
  if (icon) return ResConfig.getNoticeIcon(icon);
  const [conditionKind, featureId] = openlv.split(':');
  if (conditionKind !== 'fun') return '';
  const featureIcon = TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, featureId)?.icon;
  return featureIcon ? ResConfig.getMainInterfaceRes(featureIcon) : '';
}

/** Opens what a notice is about: a rally of the player's legion, a city war, or the panel in its table row. */
export function openLink(row: NoticeRow, noticeParam: string, opener: QF_Window): void {
  if (row.id === LEGION_RALLY_NOTICE && noticeParam) {
    const [legion, city] = noticeParam.split(',').map(Number);
    openRally(legion, city);
  } else if (CITY_WAR_NOTICES.includes(row.id) && noticeParam) {
    ManageBasis.classes.CityWarLogic.cityWarEnter(Number(noticeParam));
  } else if (row.pl_id) {
    ManageBasis.PanelManage.Jump(row.pl_id, row.pl_param, opener);
  }
}

/** Shows a city on the map of the legion that rallies there, if this is the player's legion and the rally continues. */
function openRally(legion: number, city: number): void {
  const isRallying = ManageBasis.CityData.getCityInfo(city)?.m_nFire === 1;
  if (legion !== ManageBasis.classes.LegionData.inst.legionID) prompt(OTHER_LEGION_TEXT);
  else if (!isRallying) prompt(Text.RALLY_IS_OVER);
  else openPanel(PanelManageIdx.LEGION_INFO_DLG, { tab: LEGION_MAP_TAB, tabParam: city });
}

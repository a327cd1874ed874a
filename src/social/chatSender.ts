import { ComFunConfig } from '../core/ComFunConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionLogic } from '../legion/LegionLogic';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import type { ChatInfo } from './ChatInfo';
import { ChatTypeInterface } from './ChatTypeInterface';

/** A chat row whose message has a sender. */
export type ChatRow = UiOf<'Chat/ChatItem'>;

/** Pages of the controllers `c_VIP` and `c_vip`: the badge, and the level in it. */
enum Vip {
  SHOWN,
  HIDDEN,
}

/** Shows above a message who wrote it: portrait, office in a city, flag of the legion, `name` and VIP level. */
export function drawSender(row: ChatRow, line: ChatInfo, name: string): void {
  const isCrossServer = line.nChatType === ChatTypeInterface.CHAT_TYPE_CROSS_SERVER;
  const head = row.getChild('com_head');
  PlayerHeadFrameLogic.showHeadOf(head, line.strPlayerHead);
  head.offAll(row);
  head.onClick(row, (info) => {
    info.stop();
    // This server has no profiles of players of other servers.
    if (!isCrossServer) openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: line.nPlayerUID });
  });
  drawCityOffice(row, line.strPlayerHead);
  const flag = row.getChild('com_flag');
  flag.visible = !!line.strFlagName;
  if (line.strFlagName) LegionLogic.updateLeginFlag(flag, line.strFactionFlagInfo, false, line.nFactionID);
  row.getChild('text_name').text = line.strFlagName ? ComFunConfig.getFormatName(line.strFlagName, name) : name;
  drawVipLevel(row, line.nPlayerVipLv, isCrossServer);
  // The badge for members of the publisher's platform.
  ComFunConfig.updateBlueVipObj(row, line.nKXBlueStr);
}

/**
 * Shows the author's VIP badge. A player who keeps his level secret has a negative one: the badge appears without it.
 */
function drawVipLevel(row: ChatRow, vipLevel: number, isCrossServer: boolean): void {
  row.setPage('c_VIP', vipLevel ? Vip.SHOWN : Vip.HIDDEN);
  const badge = row.getChild('btn_vip');
  badge.title = String(Math.abs(vipLevel));
  badge.setPage('c_vip', vipLevel > 0 && !isCrossServer ? Vip.SHOWN : Vip.HIDDEN);
}

/**
 * Shows the author's office in a city. `head` is "portrait:frame:office:level:city"; only officers have the last three.
 */
function drawCityOffice(row: ChatRow, head: string): void {
  const [, , office, level, city] = head.split(':');
  const officeText = row.getChild('text_cityofficer');
  const icon = row.getChild('lod_icon');
  if (city === undefined) {
    officeText.text = icon.url = '';
    return;
  }
  const post = TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, office);
  const cityName = TemplateReader.getTemplateById('City', city)?.name ?? '';
  // The city's name is shortened to two letters, as in "Oa. Mayor".
  officeText.text = post ? `${cityName.slice(0, 2)}. ${post.name}` : TemplateReader.getLanguageById(Text.OFFICER);
  const postLevel = TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, level);
  icon.url = postLevel ? ResConfig.getIconPrestige(postLevel.image) : '';
}

import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import type { ChatInfo } from './ChatInfo';

/** A line that leads somewhere when it is pressed. */
export interface ChatShare {
  /** Its row of the table. */
  chatLinkID: number;
  linkText?: string;
  linkValue: string;
  /** One channel or several, joined by ","; without it those of the row. */
  strChannel?: number | string;
  linkType?: number;
}

export class ChatLogic {
  static m_nSelectChannel = 0;
  /** Lines by channel, the oldest first. */
  static m_data: { m_mapClientData: Map<number, ChatInfo[]> } = { m_mapClientData: new Map() };

  static receiveLogin(): void {}

  static clearData(): void {}

  static sendInit(): void {}

  static getShowBaseChannel(): number[] {
    return [];
  }

  static isShowRedDot(): boolean {
    return false;
  }

  static getChatText(line: ChatInfo, _strip = false): string {
    return line.strChatText;
  }

  /** The card of another player's hero. */
  static sendViewHeroInfo({ playerUID, heroUID }: { playerUID: number; heroUID: number }): void {
    Requests.send(Proto.API.ProtoHero_HeroGetOtherPlayerHeroInfoReq, { otherPlayerUid: playerUID, heroUid: heroUID });
  }

  static recvViewHeroInfo({ heroInfo, propkey: PropKey, propskey: InterPropKey, heroYuan, playerLv: playerlv }: Reply<'ProtoHero_HeroGetOtherPlayerHeroInfoReq'>): void {
    if (heroInfo) openPanel(PanelManageIdx.HERO_SHARE, { shareType: 0, heroData: heroInfo, PropKey, InterPropKey, heroYuan, playerlv });
  }

  static sendViewSoldierInfo({ playerUID, soldierUID }: { playerUID: number; soldierUID: number }): void {
    Requests.send(Proto.API.ProtoBarracks_BarracksGetOtherPlayerSoldierInfoReq, { otherPlayerUid: playerUID, soldierUid: soldierUID });
  }

  static recvViewSoldierInfo(): void {
    openPanel(PanelManageIdx.CAMP_DETAIL_SEE);
  }

  static sendChatLinkInfo(share: ChatShare): void {
    if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.CHAT_USE)) return;
    const row = TemplateReader.getTemplateById(TemplateReader.CHAT_LINK, share.chatLinkID);
    if (!row) return;
    const text = share.linkText ? ComFunConfig.formate(String(row.lang), share.linkText) : String(row.lang);
    for (const channel of splitList(share.strChannel ?? row.channel)) {
      Requests.send(Proto.API.ProtoChat_ChatReq, { channelId: Number(channel), text, lineId: share.chatLinkID, lineType: share.linkType, lineValue: share.linkValue });
    }
  }
}

import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Requests } from '../../core/Requests';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { VipData } from '../../shop/vip/VipData';
import { showRewards } from '../../ui/widgets/showRewards';
import { setUpFight } from '../instanceFight';
import { ModeState } from '../ModeState';
import { InstanceJDZYData } from './InstanceJDZYData';

const { API } = Proto;
const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_JDZY;

export type SectionRow = RowOf<typeof TemplateReader.FB_CLASSIC_SECTION>;

/**
 * The proving grounds: every weekday has its own chapter. Its sections are battles that are won in order and can then
 * be swept (won again without a battle). The id of a section begins with its chapter: 102 is the second section of
 * chapter 1.
 *
 * `fight` opens the team window. After the battle, the server sends all chapters again (`recvInstanceJDZYGetInfo`).
 */
export class InstanceJDZYLogic {
  private static _inst: InstanceJDZYLogic | null = null;
  static m_aryData: InstanceJDZYData[] = [];
  static m_mapStar: Record<number, number> = {};

  static get inst(): InstanceJDZYLogic {
    return (InstanceJDZYLogic._inst ??= new InstanceJDZYLogic());
  }

  private readonly state = new ModeState({
    functionId: FunctionManageIdx.INSTANCE_CLASSIC,
    get daily() {
      return !!TemplateReader.getTemplateById(TemplateReader.PURCHASE, BATTLE_TYPE)?.reset_time;
    },
    request: () => Requests.send(API.ProtoCampaign_CampaignClassicInstanceInfoReq),
  });

  receiveLogin(): void {
    this.state.receiveLogin();
  }

  clearData(): void {
    this.state.clearData();
    InstanceJDZYLogic.m_aryData = [];
    InstanceJDZYLogic.m_mapStar = {};
  }

  sendInstanceJDZYGetInfo(): void {
    this.state.request();
  }

  static recvInstanceJDZYGetInfo(reply: Reply<'ProtoCampaign_CampaignClassicInstanceInfoReq'>): void {
    InstanceJDZYLogic.m_aryData = reply.chaptersInfo.map((chapter) => new InstanceJDZYData().init(chapter));
    InstanceJDZYLogic.m_mapStar = reply.stars;
    GameEventManager.event(GameEventType.INSTANCE_JDZY_UPDATE);
  }

  static getData(chapter: number): InstanceJDZYData | undefined {
    return InstanceJDZYLogic.m_aryData.find(({ nID }) => nID === chapter);
  }

  static getJDZYIsOpen(chapter: number): boolean {
    return !!InstanceJDZYLogic.getData(chapter)?.nOpen;
  }

  /** Today's chapter. */
  static get today(): InstanceJDZYData | undefined {
    return InstanceJDZYLogic.m_aryData.find(({ nOpen }) => nOpen);
  }

  static isMopUp(chapter: number, section: number): boolean {
    return !!InstanceJDZYLogic.getData(chapter)?.isMopUp(section);
  }

  /** Id of the highest section that can be swept today (won again without a battle); 0 for none. */
  static getMopUpID(): number {
    const section = InstanceJDZYLogic.today?.nMaxPassID ?? 0;
    return TemplateReader.getTemplateById(TemplateReader.FB_CLASSIC_SECTION, section)?.id ?? 0;
  }

  static getStarNum(section: number): number {
    return InstanceJDZYLogic.m_mapStar[section] ?? 0;
  }

  /** The section offered after a victory; undefined if the player's level or attempts do not suffice. */
  static get nextSection(): SectionRow | undefined {
    const lastWon = InstanceJDZYLogic.today?.nMaxPassID ?? 0;
    const next = TemplateReader.getTemplateById(TemplateReader.FB_CLASSIC_SECTION, lastWon + 1);
    const canFight = !!next && CharData.lv >= next.userlv && VipData.getSurplusValue(BATTLE_TYPE) > 0;
    return canFight ? next : undefined;
  }

  static fight({ id, power_show: power, ban, bantxt: banTip }: SectionRow): void {
    setUpFight({ type: BATTLE_TYPE, instId: id, power, ban, banTip });
  }

  static recvArenaBattle({ instId, star }: Reply<'ProtoCampaign_CampaignBattleCallBackReq'>): void {
    if (star) InstanceJDZYLogic.getData(Math.floor(instId / 100))?.addMopUpID(instId);
  }

  static sendSweepAway(section: number): void {
    Requests.send(API.ProtoCampaign_CampaignClassicSweepAwayReq, { chapterId: section }, { once: true });
  }

  static recvSweepAway({ dropStr }: Reply<'ProtoCampaign_CampaignClassicSweepAwayReq'>): void {
    showRewards(dropStr);
  }
}

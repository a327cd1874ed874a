/*
 * Sends the hero requests and turns the replies into changes of HeroData, then tells the rest of
 * the client through GameEventManager. Data is stored before an event goes out, so listeners read
 * the new state. A gained hero takes his own path: he is marked as new or repeated, and a panel
 * may open to show him.
 */
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { TemplateReader } from '../core/TemplateReader';
import { BagData } from '../items/BagData';
import { Proto, type Reply } from '../proto/Proto';
import { openPanel } from '../ui/widgets/openPanel';
import { HeroData } from './HeroData';

const { API } = Proto;

/** What the client asks about heroes, and what comes of the answers. */
export class HeroLogic {
  /** Whether the last gain of a hero was a new one. */
  static readonly getHeroMap: Record<string, boolean> = {};

  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetHeroInfo(): void {
    Requests.send(API.ProtoHero_HeroGetHeroInfoReq);
  }

  static recvGetHeroInfo(reply: Reply<'ProtoHero_HeroGetHeroInfoReq'>): void {
    HeroData.initData(reply);
    GameEventManager.eventMsg(API.ProtoHero_HeroGetHeroInfoReq, reply);
  }

  static recvUpdateInfo(reply: Reply<'ProtoHero_HeroUpdateInfoReq'>): void {
    for (const info of reply.heroInfos) HeroData.setHeroProp(info);
    // Rebuilt once after the loop, since the pairs of heroes and troops are drawn from the whole
    // set of records, and before the events, whose listeners may ask for them.
    HeroData.initHeroBindInfo();
    GameEventManager.event(GameEventType.HERO_ACTIVE, [0]);
    GameEventManager.event(GameEventType.HERO_UPDATA);
  }

  static recvNewHero({ heroDefId }: Reply<'ProtoHero_HeroNewHeroReq'>): void {
    // Reads the records as they stand on arrival: a hero whose record already has a uid is a
    // repeat, one known by attributes alone is still new.
    const isNew = !HeroData.getHeroAttributes(heroDefId);
    HeroLogic.getHeroMap[heroDefId] = isNew;
    if (isNew) {
      HeroData.newHeroID = heroDefId;
      HeroData.newActiveHeroID[heroDefId] = true;
    }
    const { PanelManage, SceneManage } = ManageBasis;
    // The marks above are set before this exit, so a gain during a battle is still remembered
    // though no panel opens.
    if (PanelManage.IsPanelShow(PanelManageIdx.COMMON_HERO_SHOW) || PanelManage.IsPanelShow(PanelManageIdx.PUB_DLG) || SceneManage.CurrSceneID === SceneType.BATTLE) return;
    openPanel(PanelManageIdx.COMMON_HERO_SHOW, { heroID: heroDefId });
  }

  static sendHeroOneKeyTrain(heroUid: number): void {
    Requests.send(API.ProtoHero_HeroOneKeyTrainReq, { heroUid }, { once: true });
  }

  /** Whether lists name a hero: the player's own always, others as their row says, or when he holds a soul of theirs. */
  static getIsShowHero(heroId: number, countSouls = true): boolean {
    if (HeroData.getHeroById(heroId)) return true;
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    if (!row || !Number(row.isShow)) return false;
    // With isShow 1 the hero is listed outright; another non-zero value, say 2, needs countSouls
    // and at least one of his souls in the bag.
    return Number(row.isShow) === 1 || (countSouls && BagData.inst.getItemNum(Number(row.needSoul)) > 0);
  }

  static isShowRedPoint(): boolean {
    return false;
  }

  static isArmyUp(): boolean {
    return false;
  }
}

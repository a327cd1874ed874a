import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { currentGuideStep, guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { Proto, type Reply } from '../../proto/Proto';
import { CampData } from '../troops/CampData';
import { HeroData } from '../heroes/HeroData';
import { canRaise } from './pictureRules';

const { API } = Proto;
const HERO = 1;
const TROOP = 2;

/**
 * The picture book: every hero and troop type of the player can have a picture, whose level can rise as far as the
 * unit's stars.
 */
export class PictureBookLogic {
  /** Levels of the pictures by template id, counted from 0. A unit without an entry has no picture yet. */
  static HeroActive: Record<string, number> = {};
  static ArmyActive: Record<string, number> = {};
  /** Sum of the stars of all pictures. A picture of level 0 has one star. */
  static starTotalNum = 0;
  /** Attributes that all pictures give together, as last received from the server. */
  static ATK = 0;
  static DEF = 0;
  static MAXHP = 0;

  static clearData(): void {
    PictureBookLogic.HeroActive = {};
    PictureBookLogic.ArmyActive = {};
    PictureBookLogic.starTotalNum = 0;
    PictureBookLogic.ATK = PictureBookLogic.DEF = PictureBookLogic.MAXHP = 0;
  }

  static sendPicTureInfo(): void {
    Requests.send(API.ProtoHero_HeroGetPictureInfoReq);
  }

  static recvPicTureInfo(reply: Reply<'ProtoHero_HeroGetPictureInfoReq'>): void {
    PictureBookLogic.init(reply);
    GameEventManager.eventMsg(API.ProtoHero_HeroGetPictureInfoReq);
  }

  static init({ heroMap, armyMap }: Pick<Reply<'ProtoHero_HeroGetPictureInfoReq'>, 'heroMap' | 'armyMap'>): void {
    PictureBookLogic.starTotalNum = 0;
    for (const [type, stars] of [
      [HERO, heroMap],
      [TROOP, armyMap],
    ] as const) {
      for (const [uid, star] of Object.entries(stars)) {
        const id = idOf(type, uid);
        if (!id) continue;
        PictureBookLogic.levels(type)[id] = star - 1;
        PictureBookLogic.starTotalNum += star;
      }
    }
  }

  /** Creates or upgrades the picture of a hero (`type` 1) or troop type (`type` 2). */
  static sendUpgrade(type: number, uid: number): void {
    Requests.send(
      API.ProtoHero_HeroUpgradePictureReq,
      { type, uid },
      { once: `${type}:${uid}`, guide: currentGuideStep() },
    );
  }

  static recvUpgrade({ type, uid, star }: Reply<'ProtoHero_HeroUpgradePictureReq'>): void {
    const id = type === HERO || type === TROOP ? idOf(type, num(uid)) : 0;
    if (id) {
      const levels = PictureBookLogic.levels(type);
      PictureBookLogic.starTotalNum += id in levels ? 1 : star;
      levels[id] = star - 1;
    }
    GameEventManager.eventMsg(API.ProtoHero_HeroUpgradePictureReq, 1);
    GameEventManager.event(GameEventType.HERO_UPDATA);
    guideDone();
  }

  static sendProps(): void {
    Requests.send(API.ProtoHero_HeroGetPictureTotalPropReq);
  }

  static recvProps({ atk, def, hp }: Reply<'ProtoHero_HeroGetPictureTotalPropReq'>): void {
    PictureBookLogic.ATK = num(atk);
    PictureBookLogic.DEF = num(def);
    PictureBookLogic.MAXHP = num(hp);
    ManageBasis.PanelManage.showPanel(PanelManageIdx.PICTRUEPROP);
  }

  /** Whether the player can create or upgrade a picture now. */
  static getOutBool(): boolean {
    const { inst } = FunctionManage;
    if (!inst.IsOpen(FunctionManageIdx.ILLUSTRATED)) return false;
    const { HeroActive, ArmyActive } = PictureBookLogic;
    return (
      TemplateReader.getTemplateArray(TemplateReader.HERO).some(({ id }) => {
        const hero = HeroData.getHeroById(id);
        return !!hero && canRaise(HeroActive[id], hero.star);
      }) ||
      (inst.IsOpen(FunctionManageIdx.HOME_CAMP) &&
        CampData.inst.getArmyData().some(({ id, star }) => canRaise(ArmyActive[id], star)))
    );
  }

  private static levels(type: number): Record<string, number> {
    return type === HERO ? PictureBookLogic.HeroActive : PictureBookLogic.ArmyActive;
  }
}

function idOf(type: number, uid: number | string): number {
  return type === HERO ? HeroData.HeroUidToId(uid) : CampData.inst.ArmyUidToId(uid);
}

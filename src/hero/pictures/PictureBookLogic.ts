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
import { canRaise, PictureKind } from './pictureRules';

const { API } = Proto;
/** Sent with the event about an upgrade: the window of a new picture then shows how to upgrade it. */
const SHOW_UPGRADE = 1;

/** Level 0 has one star. */
const levelOfStars = (stars: number) => stars - 1;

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

  /** Takes over the player's pictures. `heroMap` and `armyMap` have their stars by the uid of the hero or troop type. */
  static init({ heroMap, armyMap }: Pick<Reply<'ProtoHero_HeroGetPictureInfoReq'>, 'heroMap' | 'armyMap'>): void {
    PictureBookLogic.starTotalNum = 0;
    PictureBookLogic.addPictures(PictureKind.HERO, heroMap);
    PictureBookLogic.addPictures(PictureKind.TROOP, armyMap);
  }

  private static addPictures(kind: PictureKind, starsByUid: Record<string, number>): void {
    for (const [uid, stars] of Object.entries(starsByUid)) {
      const id = idOf(kind, uid);
      if (!id) continue;
      PictureBookLogic.levels(kind)[id] = levelOfStars(stars);
      PictureBookLogic.starTotalNum += stars;
    }
  }

  /** Creates or upgrades the picture of a hero or troop type. `type` is a `PictureKind`. */
  static sendUpgrade(type: number, uid: number): void {
    Requests.send(
      API.ProtoHero_HeroUpgradePictureReq,
      { type, uid },
      { once: `${type}:${uid}`, guide: currentGuideStep() },
    );
  }

  /** The server has created or upgraded a picture, which now has `star` stars. */
  static recvUpgrade({ type, uid, star }: Reply<'ProtoHero_HeroUpgradePictureReq'>): void {
    const isKnownKind = type === PictureKind.HERO || type === PictureKind.TROOP;
    // 0 if the client does not know the hero or the troop type.
    const id = isKnownKind ? idOf(type, num(uid)) : 0;
    if (id) PictureBookLogic.setStars(type, id, star);
    // Redraws the windows.
    GameEventManager.eventMsg(API.ProtoHero_HeroUpgradePictureReq, SHOW_UPGRADE);
    GameEventManager.event(GameEventType.HERO_UPDATA);
    // Ends the tutorial's step, if it has asked for this.
    guideDone();
  }

  private static setStars(kind: PictureKind, id: number, stars: number): void {
    const levels = PictureBookLogic.levels(kind);
    const isNewPicture = !(id in levels);
    // An upgrade adds one star. A new picture begins with several.
    PictureBookLogic.starTotalNum += isNewPicture ? stars : 1;
    levels[id] = levelOfStars(stars);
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
    const { HeroActive: heroLevels, ArmyActive: troopLevels } = PictureBookLogic;
    const canRaiseHero = TemplateReader.getTemplateArray(TemplateReader.HERO).some(({ id }) => {
      const hero = HeroData.getHeroById(id);
      // A picture can have as many stars as its hero.
      return !!hero && canRaise(heroLevels[id], hero.star);
    });
    if (canRaiseHero) return true;
    const hasTroops = inst.IsOpen(FunctionManageIdx.HOME_CAMP);
    return !!hasTroops && CampData.inst.getArmyData().some(({ id, star }) => canRaise(troopLevels[id], star));
  }

  private static levels(kind: PictureKind): Record<string, number> {
    return kind === PictureKind.HERO ? PictureBookLogic.HeroActive : PictureBookLogic.ArmyActive;
  }
}

/** Template id of the player's hero or troop type, 0 if the client does not know the uid. */
function idOf(kind: PictureKind, uid: number | string): number {
  return kind === PictureKind.HERO ? HeroData.HeroUidToId(uid) : CampData.inst.ArmyUidToId(uid);
}

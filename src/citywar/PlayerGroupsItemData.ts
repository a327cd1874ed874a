import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { MAX_TEAM_HEROES } from '../core/teamPlaces';
import { HeroData } from '../hero/heroes/HeroData';
import { phantomFigure } from '../hero/wornCards';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { AutoState } from './AutoState';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsAutoInfo } from './PlayerGroupsAutoInfo';

type WireGroup = Messages['ProtoGroups.PlayerGroups'];

const MADE_UP_NAME_TEXT = 105721;
/** State that the server sends when a group has come home; the client treats it as `NORMAL`. */
const RETURNED_HOME = 6;
const GUARDING = '2';

/**
 * Troop group: a named team of heroes that is sent as one. The server sends the group after each change, and `init` takes
 * over its new state.
 *
 * `nState` says where the group is: at home, in a city war, on the field map or in the barracks. `nStateSecond` says what it
 * does there. In a city war, `strStateParam` names the city, the number of revivals and the side: "4,1,2" is a group that
 * defends the city 4 and was revived once.
 */
export class PlayerGroupsItemData {
  nUID = 0;
  strName = '';
  /** Hero uids in the order of their positions in the group, separated by commas; -1 for an empty position. */
  aryHeroUIDS = '';
  /** The same as a list. */
  aryHeroUID: string[] = [];
  /** Ids (not uids) of the heroes, without empty positions. The first hero leads the group. */
  aryValidHeroID: number[] = [];
  nState!: HeroState;
  nStateSecond = HeroCityWarState.NORMAL;
  /**
   * `nStateSecond` before the last update. Set to `NORMAL` when the group has gone to another city or side, so that its
   * next fight is announced again.
   */
  secondBefore = HeroCityWarState.NORMAL;
  /** Only in a city war: "city,revivals,side". */
  strStateParam = '';
  nCreateTime = 0;
  changeTime = 0;
  /** Uid that the group has in its city war or in the barracks. */
  nBattleUID = 0;
  /** Health of the wounded heroes: "hero uid,hp;…", in hundredths of a percent. */
  strHeroHp = '';
  /** Health of the whole group in percent. */
  HpPer = 0;
  back = 0;
  readonly autoInfo = new PlayerGroupsAutoInfo();
  /** Phantom cards (skins) that the player has chosen for the hero and the soldiers, and the figures that maps show. */
  phantomHeroUID = 0;
  phantomArmyUID = 0;
  phantomShowHeroID = 0;
  phantomShowArmyID = 0;
  /** Whether the group was defeated, and its revival has not been shown yet. */
  isPlayAni = false;
  /**
   * `curCityID`: city for which the dispatch window lists the group. `nMaxRebirthValue`: how often the group may be
   * revived in the war for this city.
   */
  curCityID = 0;
  nMaxRebirthValue = 0;

  /** Takes over what the server has sent about this group. */
  init(group: WireGroup): void {
    // The event is raised before the change, so that listeners can compare the old state with the new one.
    GameEventManager.event(GameEventType.GROUPS_UPDATA, [this, group]);

    // Only the group's first fight at a post (a side in a city war) is announced. At a new post, earlier fights do not
    // count.
    const hasNewPost = !isSamePost(this.strStateParam, group.param);
    this.secondBefore = hasNewPost ? HeroCityWarState.NORMAL : this.nStateSecond;

    const hasReturnedHome = group.state === RETURNED_HOME;
    Object.assign(this, {
      nUID: group.uid,
      strName: group.name,
      aryHeroUIDS: group.heroStr,
      aryHeroUID: group.heroStr.split(','),
      nState: hasReturnedHome ? HeroState.NORMAL : group.state,
      nStateSecond: group.secstate,
      strStateParam: group.param,
      nCreateTime: group.createts,
      changeTime: group.changeTime,
      nBattleUID: group.battleUid,
      strHeroHp: group.hpStr,
      back: group.back,
    });
    this.HpPer = Number(group.hpRateStr) / 100;
    this.aryValidHeroID = this.aryHeroUID.filter((uid) => Number(uid) > 0).map((uid) => HeroData.HeroUidToId(uid));
    if (group.groupSet) this.autoInfo.setData(group.groupSet);
    const { showPhantomBodyInfo: chosenSkins } = group;
    this.showFigures(chosenSkins);
  }

  /**
   * Sets how the group's hero and soldiers look on maps. `phantomCards`: uids of the phantom cards (skins) that the
   * player has chosen, "hero,soldiers", with 0 for none. Without a card, the default look is used.
   */
  private showFigures(phantomCards: string): void {
    const [defaultHero, defaultTroop] = TemplateReader.getGameConfig(Setting.DEFAULT_FIGURES).split(/[:,]/).map(Number);
    this.phantomHeroUID = 0;
    this.phantomArmyUID = 0;
    this.phantomShowHeroID = defaultHero || 0;
    this.phantomShowArmyID = defaultTroop || 0;
    const cardUids = phantomCards.split(',').map(Number);
    if (cardUids.length !== 2) return;
    [this.phantomHeroUID, this.phantomArmyUID] = cardUids;
    this.phantomShowHeroID = modelOf(this.phantomHeroUID) || this.phantomShowHeroID;
    this.phantomShowArmyID = modelOf(this.phantomArmyUID) || this.phantomShowArmyID;
  }

  /** Fills in a made-up group for the tutorial, with the player's five strongest heroes. */
  initFalseData(): void {
    const strongestHeroes = Object.values(HeroData.getHero())
      .sort((a, b) => b.strength - a.strength)
      .slice(0, MAX_TEAM_HEROES);
    Object.assign(this, {
      nUID: 1,
      strName: TemplateReader.getLanguageById(MADE_UP_NAME_TEXT),
      nState: HeroState.NORMAL,
      nStateSecond: 0,
      strHeroHp: '',
      aryValidHeroID: strongestHeroes.map((hero) => hero.id),
      // The last position is empty.
      aryHeroUIDS: `${strongestHeroes.map((hero) => `${hero.uid},`).join('')}-1`,
    });
    this.showFigures('');
  }

  setAutoInfo(settings: Messages['ProtoGroups.AutoGroupSet']): void {
    this.autoInfo.setData(settings);
  }

  get heroUidStr(): string {
    return this.aryHeroUIDS;
  }

  /** Key of the group's march on the field map. */
  get RMapHeroUIDS(): string {
    return `${this.aryHeroUIDS},0`;
  }

  getGroupPower(): number {
    return this.aryValidHeroID.reduce(
      (sum, id) => sum + (HeroData.getHeroById(id)?.strength ?? 0),
      HeroData.getOtherPower(),
    );
  }

  get strength(): number {
    return this.getGroupPower();
  }

  /** Whether the group is on the field map or about to march there. */
  isShowRmap(): boolean {
    const { RMAP, RMAP_Collection, RMAP_Hunting } = HeroCityWarState;
    return (
      this.nState === HeroState.RMAP ||
      this.autoInfo.autoState === AutoState.RMAP ||
      (this.nState === HeroState.NORMAL && [RMAP, RMAP_Collection, RMAP_Hunting].includes(this.nStateSecond))
    );
  }

  getCityID(): number {
    return Number(this.strStateParam.split(',')[0]) || 0;
  }

  getRebirthValue(): number {
    return Number(this.strStateParam.split(',')[1]) || 0;
  }

  /** City that the group defends, or 0. */
  getDefenseCityId(): number {
    return this.nState === HeroState.CITY_WAR && this.strStateParam.split(',')[2] === GUARDING ? this.getCityID() : 0;
  }

  /** Health of a hero in percent. Heroes without an entry in `strHeroHp` are not wounded. */
  getHeroHp(heroUid: number | string): number {
    const wounds = this.strHeroHp.split(';').filter(Boolean);
    const wound = wounds.find((entry) => Number(entry.split(',')[0]) === Number(heroUid));
    return wound ? Number(wound.split(',')[1]) / 100 : 100;
  }

  /** Always 0: the client does not know when the group's automatic orders end. */
  getTheoreticalEndTime(): number {
    return 0;
  }
}

/** Id of the animated picture that a phantom card shows; 0 if the player does not have the card. */
function modelOf(cardUid: number): number {
  const card = cardUid > 0 ? CharData.getPhantomCardsByuid(cardUid) : null;
  return card ? phantomFigure(card) : 0;
}

/** Whether two values of `strStateParam`, "city,revivals,side", name the same city and side. */
function isSamePost(before: string, now: string): boolean {
  const [cityBefore, , sideBefore] = before.split(',');
  const [city, , side] = now.split(',');
  return city === cityBefore && side === sideBefore;
}

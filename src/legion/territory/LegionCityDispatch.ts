import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { cityName } from '../../core/names';
import { num } from '../../core/num';
import { TemplateReader } from '../../core/TemplateReader';
import { type TextId } from '../../core/texts';
import type { UiButton } from '../../engine/ui/UiButton';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import type { Reply } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { Side } from '../../worldmap/cityRules';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import type { LegionBarracksArmyData } from '../legionRecords';
import type { LegionCityDispatchData } from './territoryRecords';
import { openSides, sendGroups } from './sendGroups';

const CHOSEN_TEXT = 105359;
const NOT_YOURS_TEXT = 601241;
const CANNOT_GO_TEXT = 601239;
const OTHER_SIDE_TEXT = 601240;
/** Page of the controller "c_side". The other page is the tab for the defence. */
const ATTACK_TAB = 0;

/**
 * Sends troop groups to a city. Members leave such groups in the legion's barracks, and officers may send those of
 * others too.
 *
 * The player selects a side (attack or defence) and groups. Which groups can go is known when the server's reply
 * arrives (`updateAllowed`). `sendGroups` asks some questions and sends them.
 */
export class LegionCityDispatch extends QF_Window<'Legion/LegionCityDispatch'> {
  private m_nCityID = 0;
  /** Uids of the players whose groups can go to the city. */
  private playersAllowed = new Set<number>();
  /** The side on which a player's groups fight, by his uid. `Side.NONE` if he can choose. */
  private sideOfPlayer = new Map<number, Side>();
  /** Uids of the selected groups. Indices would select other groups when the list changes its order. */
  private readonly chosen = new Set<number>();
  private armies: LegionBarracksArmyData[] = [];

  constructor() {
    super('Legion/LegionCityDispatch');
    const { view } = this;
    const list = view.getChild('list_content');
    list.setRenderer(this, this.drawArmy);
    for (const sideTab of ['btn_atk', 'btn_def'] as const)
      view.getChild(sideTab).onClick(this, () => {
        // The groups that can go depend on the side.
        this.forgetOrder();
        this.update();
      });
    view.getChild('btn_ok').onClick(this, this.confirm);
  }

  /** Lists the groups in the legion's barracks. Which of them can go to the city is known when the server replies. */
  override onDisplay(record: LegionCityDispatchData): boolean {
    super.onDisplay(record);
    const { cityID } = record;
    this.m_nCityID = cityID;
    this.playersAllowed.clear();
    this.sideOfPlayer.clear();
    this.chosen.clear();
    this.armies = [];
    LegionLogic.sendGetDispatchInfo(cityID);

    this.view.getChild('text_target_value').text = cityName(cityID);
    this.view.setPage('c_side', ATTACK_TAB);
    this.allowSides();
    this.update();

    GameEventManager.on(E.CITY_UPDATE, this, this.cityChanged);
    GameEventManager.on(E.LEGION_CITY_DISPATCH_UPDATE, this, this.updateAllowed);
    GameEventManager.on(E.LEGION_BARRACKS_UPDATE, this, this.reloadAllowed);
    return true;
  }

  /** Enables the sides that the legion can take. The selected side stays if possible. */
  private allowSides(): void {
    const { view } = this;
    const sides = openSides(this.m_nCityID);
    view.getChild('btn_atk').enabled = sides.includes(Side.ATTACK);
    view.getChild('btn_def').enabled = sides.includes(Side.DEFENCE);
    if (sides.length && !sides.includes(this.side)) view.setPage('c_side', sides[0] === Side.DEFENCE);
  }

  /** Updates the possible sides, since the city may have a new owner, even the player's own legion. */
  private cityChanged(id: number): void {
    if (id !== this.m_nCityID) return;
    this.allowSides();
    this.reloadAllowed();
  }

  /** The selected side. */
  private get side(): Side {
    return this.view.getController('c_side').selectedIndex === ATTACK_TAB ? Side.ATTACK : Side.DEFENCE;
  }

  /** Makes `update` sort the groups anew. Otherwise they keep their rows, so that none moves under the player's finger. */
  private forgetOrder(): void {
    this.armies = [];
  }

  /** Receives whether the groups of a player can go to the city (`lvMap`, 1 for yes), and on which side (`patchMap`). */
  private updateAllowed({ lvMap, patchMap }: Reply<'ProtoFaction_FactionGetDispatchInfoReq'>): void {
    // The first reply says which groups can go. They come first in the list.
    const isFirstReply = !this.sideOfPlayer.size;
    if (isFirstReply) this.forgetOrder();
    const allowedPlayers = entriesByUid(lvMap).filter(([, mayGo]) => mayGo === 1);
    this.playersAllowed = new Set(allowedPlayers.map(([uid]) => uid));
    this.sideOfPlayer = new Map(entriesByUid(patchMap));
    this.update();
  }

  private reloadAllowed(): void {
    LegionLogic.sendGetDispatchInfo(this.m_nCityID);
    this.update();
  }

  /** Text id of the reason why a group cannot go to the city on the selected side; 0 if it can. */
  private whyNot(army: LegionBarracksArmyData): TextId {
    const { m_nPlayerUID: owner } = army;
    if (!isInBarracks(army)) return CANNOT_GO_TEXT;
    const maySendAll = LegionData.inst.factionJudge('team');
    const maySend = owner === CharData.playerUid || maySendAll;
    if (!maySend) return NOT_YOURS_TEXT;
    // The server decides whose groups can go to this city, and on which side.
    if (!this.playersAllowed.has(owner)) return CANNOT_GO_TEXT;
    const requiredSide = this.sideOfPlayer.get(owner) ?? Side.NONE;
    const mustJoinOtherSide = requiredSide !== Side.NONE && requiredSide !== this.side;
    return mustJoinOtherSide ? OTHER_SIDE_TEXT : 0;
  }

  /** Lists the groups in the barracks: first those that can go, the strongest ones first. */
  private update(): void {
    const { view } = this;
    const isBlocked = (army: LegionBarracksArmyData) => (this.whyNot(army) ? 1 : 0);
    const sorted = [...LegionData.inst.m_aryLegionBarracksArmy].sort(
      (a, b) => isBlocked(a) - isBlocked(b) || b.m_nMaxPower - a.m_nMaxPower,
    );
    // Listed groups keep their rows, so that the player does not tap the wrong one.
    this.armies = keepRows(this.armies, sorted, ({ m_nArmyUID }) => m_nArmyUID);

    // A selected group may have left the barracks, or may no longer go.
    const sendableArmies = new Set(this.armies.filter((army) => !isBlocked(army)).map(({ m_nArmyUID }) => m_nArmyUID));
    for (const uid of this.chosen) if (!sendableArmies.has(uid)) this.chosen.delete(uid);

    view.setPage('c1', this.armies.length > 0);
    view.getChild('list_content').numItems = this.armies.length;
    this.updateCount();
  }

  private updateCount(): void {
    const chosenCount = this.chosen.size;
    this.view.getChild('text_num_value').text = TemplateReader.getLanguageById2(CHOSEN_TEXT, chosenCount);
    this.view.getChild('btn_ok').enabled = chosenCount > 0 && openSides(this.m_nCityID).length > 0;
  }

  /** Shows a troop group with its owner, which a tap selects, or the reason why it cannot go. */
  private drawArmy(index: number, item: UiButton<'Legion/LegionCityDispatch.list_content_item'>): void {
    const army = this.armies[index];
    const { m_nArmyUID: uid } = army;
    const whyNot = this.whyNot(army);
    item.name = `army_${uid}`;
    PlayerHeadFrameLogic.showHeadOf(item.getChild('com_hero'), army.m_strPlayerHead);
    item.getChild('text_name').text = army.m_nPlayerName;
    item.getChild('text_power').text = ComFunConfig.frameValue2(army.m_nMaxPower);
    item.getChild('text_reason').text = whyNot ? TemplateReader.getLanguageById(whyNot) : '';
    const canGo = !whyNot;
    item.setPage('c_state', canGo);
    item.touchable = canGo;

    item.selected = this.chosen.has(uid);
    item.offAll(this);
    item.onClick(this, () => {
      if (!this.chosen.delete(uid)) this.chosen.add(uid);
      this.updateCount();
    });
  }

  private confirm(): void {
    const chosenArmies = this.armies.map(({ m_nArmyUID }) => m_nArmyUID).filter((uid) => this.chosen.has(uid));
    if (chosenArmies.length) sendGroups(this.m_nCityID, this.side, chosenArmies);
  }
}

/** A group that has just left the barracks stays in the list, so that the other rows do not move. */
const isInBarracks = (army: LegionBarracksArmyData): boolean =>
  LegionData.inst.m_aryLegionBarracksArmy.some(({ m_nArmyUID }) => m_nArmyUID === army.m_nArmyUID);

/** The entries of a map in a message, whose keys are the uids of players. */
function entriesByUid(map: object): (readonly [uid: number, value: number])[] {
  return Object.entries(map as Record<string, number>).map(([uid, value]) => [num(BigInt(uid)), value]);
}

import { explain } from '../core/explain';
import { Text } from '../core/texts';
import { BattleType } from '../core/BattleType';
import { HeroState } from '../citywar/HeroState';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { keepRows } from '../core/keepRows';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { Page } from '../ui/framework/Page';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import type { LegionBarracksArmyData } from './legionRecords';

const ARMIES_TEXT = 601071;
const HELP_TEXT = 9900015;
/** Pages of the controller `c1`. */
enum BarracksPage {
  EMPTY,
  ARMIES,
}

/** The troop groups that wait in the barracks for the legion's wars. */
export class LegionBarracks extends Page<'Legion/LegionBarracks'> {
  /** The armies in the list, including those that have left the barracks since the list was built (see `update`). */
  private listedArmies: LegionBarracksArmyData[] = [];

  constructor() {
    super('Legion/LegionBarracks');
    const { view } = this;
    const list = view.getChild('list_content');
    list.setVirtual();
    list.setRenderer(this, this.draw);
    list.on('clickitem', this, (item: { data: number }) => this.showArmy(item.data));
    view.getChild('btn_view_own').onClick(this, this.rebuildList);
    view.getChild('btn_ok').onClick(this, this.sendTroops);
    view.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, view.getChild('btn_help')));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    LegionLogic.sendGetBarracksArmy();
    this.view.getChild('btn_view_own').selected = false;
    this.rebuildList();
    GameEventManager.on(GameEventType.LEGION_BARRACKS_UPDATE, this, this.update);
    return true;
  }

  /** Lists only armies that are in the barracks now. Called when the window opens and when the filter changes. */
  private rebuildList(): void {
    this.listedArmies = [];
    this.update();
  }

  /** Lists the armies of all members, or only the player's own ones if he has chosen so. */
  update(): void {
    const { view } = this;
    const { inst } = LegionData;
    const ownOnly = view.getChild('btn_view_own').selected;
    const armies = inst.m_aryLegionBarracksArmy.filter((army) => !ownOnly || isOwn(army));
    // Rows keep their places, so that the player does not tap the wrong one. While the dispatch window covers this
    // list, he cannot tap a row, so rows may move.
    const isCovered = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_GROUP_DISPATCH);
    this.listedArmies = isCovered ? armies : keepRows(this.listedArmies, armies, ({ m_nArmyUID }) => m_nArmyUID);
    view.getChild('list_content').numItems = this.listedArmies.length;
    view.getChild('text_army_value').text = TemplateReader.getLanguageById2(
      ARMIES_TEXT,
      inst.m_aryLegionBarracksArmy.length,
      inst.getMaxBarracksValue(),
    );
    view.setPage('c1', this.listedArmies.length ? BarracksPage.ARMIES : BarracksPage.EMPTY);
  }

  /** Draws the row of an army. The row of an army that has left the barracks is grey. */
  private draw(index: number, item: UiOf<'Legion/LegionBarracks.list_content_item'>): void {
    const army = this.listedArmies[index];
    item.data = index;
    PlayerHeadFrameLogic.showHeadOf(item.getChild('com_head'), army.m_strPlayerHead);
    item.getChild('text_name').text = army.m_nPlayerName;
    item.getChild('text_power').text = ComFunConfig.frameValue2(army.m_nMaxPower);
    const { inst } = LegionData;
    const isInBarracks = inst.m_aryLegionBarracksArmy.includes(army);
    item.grayed = !isInBarracks;
    item.touchable = isInBarracks;
    const mayWithdrawAll = inst.factionJudge('team');
    const canWithdraw = isInBarracks && (mayWithdrawAll || isOwn(army));
    item.setPage('c_operate', canWithdraw);
    const button = item.getChild('btn_delete');
    button.offAll(this);
    button.onClick(this, (event?: { stop?(): void }) => {
      // A click on the row would open the army's details.
      event?.stop?.();
      LegionLogic.sendBarracksDelete(army.m_nArmyUID);
    });
  }

  /** Lets the player choose a troop group that he places in the barracks as an army of the legion. */
  private sendTroops(): void {
    const { inst } = LegionData;
    if (inst.m_aryLegionBarracksArmy.length >= inst.getMaxBarracksValue()) prompt(Text.BARRACKS_FULL);
    else
      openPanel(PanelManageIdx.COMMON_GROUP_DISPATCH, {
        nFormationID: BattleType.COMBAT_TYPE_GCZ,
        nType: HeroState.CAMP,
      });
  }

  /** Opens a window with the heroes of an army. */
  private showArmy(index: number): void {
    const army = this.listedArmies[index];
    openPanel(PanelManageIdx.COMMON_TEAM_VIEW, {
      nPlayerName: army.m_nPlayerName,
      nPlayerLv: army.m_nPlayerLv,
      nMaxPower: army.m_nMaxPower,
      aryMember: army.m_aryMember.map((hero) => ({
        nHeroID: hero.m_nHeroID,
        nHeroLv: hero.m_nHeroLv,
        nHeroStar: hero.m_nHeroStar,
        nHeroHp: 0,
        nArmyID: hero.m_nArmyID,
        nArmyLv: hero.m_nArmyLv,
        potential: hero.potential,
      })),
    });
  }
}

const isOwn = ({ m_nPlayerUID }: LegionBarracksArmyData) => m_nPlayerUID === CharData.playerUid;

/*
 * Shows the legion's standing and a list of prestige rewards that the player can claim. `update`
 * reads the record in `LegionData`, sorts the reward rows by state and fills the list; `draw`
 * works out the state again for the row it shows. Claiming only sends a request: the row changes
 * when the reply or a prestige event runs `update` again. In between, the timer event renews just
 * the countdown.
 */
import { PrestigeReward } from '../rules';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import type { TableRows } from '../../core/TableRows';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { formatLegionFlagName, IN_WINDOW, updateLeginFlag } from '../legionNames';

const RANK_TEXT = 601621;
const TODAY_TEXT = 601622;
const PROGRESS_TEXT = 601624;

type Row = TableRows['FACTION_PRESTIGE_REWARD'];

/** State of a reward, which is also the page of its controller "c_state". */
enum State {
  /**
   * The numbers are passed to `setPage`, so their order must match the pages of the controller.
   * The sorting does not depend on them, as it uses `ORDER`.
   */
  NOT_REACHED,
  CLAIMABLE,
  CLAIMED,
}
/** Order of the list: claimable rewards first, claimed ones last. */
const ORDER = [State.CLAIMABLE, State.NOT_REACHED, State.CLAIMED];

/** The legion's prestige of this week, and the rewards that it brings to the members. */
export class LegionMissionPrestigeTask extends Page<'Legion/com_LegionNum'> {
  /**
   * Reward rows in the order of the last `update`. `draw` finds its row here by index, so the
   * array must be set before `numItems`.
   */
  private rows: Row[] = [];

  constructor() {
    super('Legion/com_LegionNum');
    const list = this.view.getChild('lis_item');
    list.setVirtual();
    list.setRenderer(this, this.draw);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.update();
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    GameEventManager.on(E.LEGION_PRESTIGE_TASK, this, this.update);
    GameEventManager.onMsg(Proto.API.ProtoFaction_FactionGetPrestigeRewardReq, this, this.update);
    return true;
  }

  /** The legion's prestige of this week. */
  private get record() {
    // Read anew on each access, so a record that has been replaced in `LegionData` is picked up.
    return LegionData.inst.m_pLegionMission_Prestige;
  }

  private stateOf({ id, point: neededPrestige }: Row): State {
    const { prestige, strState: claimedIds } = this.record;
    // Has to be tested first, since a claimed reward usually still meets the prestige condition
    // below and would look claimable. The ids come as text, and `includes` compares strictly,
    // hence the conversion to numbers.
    if (splitList(claimedIds).map(Number).includes(id)) return State.CLAIMED;
    return prestige >= neededPrestige ? State.CLAIMABLE : State.NOT_REACHED;
  }

  /** Shows the player's legion with its prestige, and the rewards that the prestige brings to all members. */
  private update(): void {
    const { view, record } = this;
    const { inst } = LegionData;
    view.getChild('text_rank').text = TemplateReader.getLanguageById2(RANK_TEXT, record.rank || '--');
    updateLeginFlag(view.getChild('com_flag'), inst.m_strFlagInfo, IN_WINDOW, inst.legionID);
    view.getChild('text_name').text = formatLegionFlagName(inst.legionName, inst.legionFlagName);
    view.getChild('text_AllNum').text = String(record.prestige);
    view.getChild('text_num').text = TemplateReader.getLanguageById2(TODAY_TEXT, record.todayPrestige);
    // Claimable rewards come first.
    this.rows = TemplateReader.getTemplateArray(TemplateReader.FACTION_PRESTIGE_REWARD)
      .filter(({ type }) => type === PrestigeReward.LEGION)
      .sort((a, b) => ORDER.indexOf(this.stateOf(a)) - ORDER.indexOf(this.stateOf(b)));
    // `filter` has made a new array, so sorting leaves the template table alone. A claimable row
    // against a claimed one compares as 0 - 2 = -2 and goes first; rows of equal state keep the
    // order of the table.
    view.getChild('lis_item').numItems = this.rows.length;
    this.updateTime();
  }

  private updateTime(): void {
    const secondsLeft = this.record.refreshTime - CharData.time;
    // After the reset time the last text stays, rather than a negative one, until the record has a
    // new time.
    if (secondsLeft >= 0)
      this.view.getChild('text_time').text = TemplateReader.getLanguageById2(
        Text.RESETS_IN,
        ComFunConfig.frameTime(secondsLeft),
      );
  }

  /** Shows a reward with the prestige that it needs, for example "120/200", and a button to claim it. */
  private draw(index: number, item: UiOf<'Legion/com_LegionNum.lis_item_item'>): void {
    const row = this.rows[index];
    const { id, point: neededPrestige, rewards } = row;
    const { prestige } = this.record;
    const state = this.stateOf(row);

    item.name = `reward_${id}`;
    item.setPage('c_state', state);
    // The shown progress is capped: 250 prestige for a reward that needs 200 reads "200/200". The
    // color is chosen by the uncapped value, with the first one used from exactly 200 on.
    item.getChild('text_name').text = TemplateReader.getLanguageById2(
      PROGRESS_TEXT,
      Math.min(prestige, neededPrestige),
      neededPrestige,
      prestige >= neededPrestige ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor,
    );
    fillRewards(item.getChild('lis_item'), rewards);

    // Shows how to earn more prestige.
    const goButton = item.getChild('btn_go');
    // The virtual list reuses its row objects. Without `offAll`, handlers would pile up with every
    // redraw.
    goButton.offAll(this);
    goButton.onClick(this, () =>
      openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_LEGION_PRESTIGE }),
    );
    const claimButton = item.getChild('btn_ok');
    claimButton.showRedPoint(state === State.CLAIMABLE);
    // Matters even more here, because the handler holds the `id` of its row: an old one left on a
    // reused button would claim another reward as well.
    claimButton.offAll(this);
    claimButton.onClick(this, () => LegionLogic.sendGetPrestigeReward(id));
  }
}

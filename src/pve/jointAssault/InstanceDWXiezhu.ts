import { BattleType } from '../../core/BattleType';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiButton } from '../../engine/ui/UiButton';
import { HeroData } from '../../hero/heroes/HeroData';
import { HeroTeamLogic } from '../../hero/teams/HeroTeamLogic';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { FortressRow } from './assaultCard';
import { MOST_ASSISTED } from './assaultRules';
import { InstanceDWLogic } from './InstanceDWLogic';

const NO_MORE_TEXT = 905051;
const ASSISTS_LEFT_TEXT = 905052;
/** A player can offer his help in a fortress if his team has at least this share of the enemy's power. */
const MIN_POWER_SHARE = 0.9;

/** Pages of `c_state` for a fortress. */
enum EnemyPage {
  BEATABLE,
  TOO_STRONG,
}

/** Chooses the fortresses in which the player offers his help. */
export class InstanceDWXiezhu extends QF_Window<'FuBen/com_helpList'> {
  private fortresses: FortressRow[] = [];
  /** Ids of the fortresses that the player has ticked. */
  private selected: number[] = [];

  constructor() {
    super('FuBen/com_helpList');
    const { view } = this;
    view.getChild('lst_team').setRenderer(this, this.drawFortress);
    view.getChild('btn_create_team').onClick(this, this.confirm);
  }

  /** Lists the fortresses that the player has won, the last one first. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const highestWon = InstanceDWLogic.inst.m_data?.passID ?? 0;
    this.fortresses = TemplateReader.getTemplateArray(TemplateReader.FB_TEAM_WORD)
      .filter(({ id, userLv }) => id <= highestWon && userLv <= CharData.lv)
      .reverse();
    GameEventManager.onMsg(Proto.API.ProtoOrganize_OrganizeGetAssistInstIdInfoReq, this, this.refresh);
    GameEventManager.on(GameEventType.INSTANCE_DW_UPDATE, this, this.showAssists);
    InstanceDWLogic.sendOrganizeGetAssistInstIdInfo();
    this.refresh();
    return true;
  }

  /** Ticks the fortresses that the server has stored. */
  private refresh(): void {
    this.selected = [...(InstanceDWLogic.inst.m_data?.surplusInstr ?? [])];
    this.showAssists();
    this.draw();
  }

  protected override belongingsChanged(): void {
    this.draw();
  }

  private showAssists(): void {
    this.view.getChild('text_monster').text = TemplateReader.getLanguageById2(
      ASSISTS_LEFT_TEXT,
      InstanceDWLogic.getXiezhuSurplusCount(),
    );
  }

  private draw(): void {
    this.view.getChild('lst_team').numItems = this.fortresses.length;
  }

  /** Whether the player's team is strong enough to help in a fortress. */
  private canHelp({ power_show: enemyPower }: FortressRow): boolean {
    const team = HeroTeamLogic.getHeroTeam(BattleType.COMBAT_TYPE_FB_DW).map(HeroData.getHeroById);
    return HeroData.getTeamPower(team) >= MIN_POWER_SHARE * enemyPower;
  }

  private drawFortress(index: number, item: UiButton<'FuBen/com_helpList.lst_team_item'>): void {
    const fortress = this.fortresses[index];
    item.name = `pass_${fortress.id}`;
    item.getChild('text_name').text = fortress.name;
    item.setPage('c_state', this.canHelp(fortress) ? EnemyPage.BEATABLE : EnemyPage.TOO_STRONG);
    item.selected = this.selected.includes(fortress.id);
    item.offAll(this);
    item.onClick(this, this.toggle, [fortress]);
  }

  /** Ticks or unticks a fortress. The player can offer his help in three fortresses at most. */
  private toggle(fortress: FortressRow): void {
    const { id } = fortress;
    if (this.selected.includes(id)) this.selected = this.selected.filter((other) => other !== id);
    else if (this.canHelp(fortress)) {
      if (this.selected.length < MOST_ASSISTED) this.selected.push(id);
      else prompt(NO_MORE_TEXT);
    }
    this.draw();
  }

  /** Saves the ticked fortresses. Those that are no longer listed are left out. */
  private confirm(): void {
    const { selected } = this;
    const listedIds = this.fortresses.map(({ id }) => id);
    InstanceDWLogic.sendOrganizeSetAssistInstIdInfoReq(listedIds.filter((id) => selected.includes(id)));
    this.closeInterface();
  }
}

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
import type { PassRow } from './assaultCard';
import { MOST_ASSISTED } from './assaultRules';
import { InstanceDWLogic } from './InstanceDWLogic';

const NO_MORE_TEXT = 905051;
const ASSISTS_LEFT_TEXT = 905052;
/** A player can offer his help in a fortress if his team has at least this share of the enemy's power. */
const MIN_POWER_SHARE = 0.9;

/** Chooses the fortresses in which the player offers his help. */
export class InstanceDWXiezhu extends QF_Window<'FuBen/com_helpList'> {
  private passes: PassRow[] = [];
  private selected: number[] = [];

  constructor() {
    super('FuBen/com_helpList');
    const { view } = this;
    view.getChild('lst_team').setRenderer(this, this.drawPass);
    view.getChild('btn_create_team').onClick(this, this.confirm);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const won = InstanceDWLogic.inst.m_data?.passID ?? 0;
    this.passes = TemplateReader.getTemplateArray(TemplateReader.FB_TEAM_WORD)
      .filter(({ id, userLv }) => id <= won && userLv <= CharData.lv)
      .reverse();
    GameEventManager.onMsg(Proto.API.ProtoOrganize_OrganizeGetAssistInstIdInfoReq, this, this.refresh);
    GameEventManager.on(GameEventType.INSTANCE_DW_UPDATE, this, this.showAssists);
    InstanceDWLogic.sendOrganizeGetAssistInstIdInfo();
    this.refresh();
    return true;
  }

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
    this.view.getChild('lst_team').numItems = this.passes.length;
  }

  private get power(): number {
    return HeroData.getTeamPower(HeroTeamLogic.getHeroTeam(BattleType.COMBAT_TYPE_FB_DW).map(HeroData.getHeroById));
  }

  private drawPass(index: number, item: UiButton<'FuBen/com_helpList.lst_team_item'>): void {
    const pass = this.passes[index];
    item.name = `pass_${pass.id}`;
    item.getChild('text_name').text = pass.name;
    item.setPage('c_state', this.power >= MIN_POWER_SHARE * pass.power_show ? 0 : 1);
    item.selected = this.selected.includes(pass.id);
    item.offAll(this);
    item.onClick(this, this.toggle, [pass]);
  }

  private toggle({ id, power_show }: PassRow): void {
    if (this.selected.includes(id)) this.selected = this.selected.filter((other) => other !== id);
    else if (this.power >= MIN_POWER_SHARE * power_show) {
      if (this.selected.length < MOST_ASSISTED) this.selected.push(id);
      else prompt(NO_MORE_TEXT);
    }
    this.draw();
  }

  private confirm(): void {
    const { selected: chosen } = this;
    InstanceDWLogic.sendOrganizeSetAssistInstIdInfoReq(
      this.passes.map(({ id }) => id).filter((id) => chosen.includes(id)),
    );
    this.closeInterface();
  }
}

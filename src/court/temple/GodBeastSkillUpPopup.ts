import { ComFunConfig } from '../../core/ComFunConfig';
import { canPay } from '../../core/costs';
import { GameEventManager } from '../../core/GameEventManager';
import { skillName } from '../../core/names';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { PlayerLogic } from '../../player/PlayerLogic';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showSource } from '../../ui/widgets/costLine';
import type { ItemAccessPopup } from '../../ui/widgets/ItemAccessPopup';
import { drawSkill } from './lines';
import type { GodBeastSkillData } from './records';

/** Pages of the controller `c_Show`. */
enum Page {
  CAN_RISE,
  HIGHEST,
  NOT_LEARNED,
}

/** Raises the level of a skill of the god beasts. */
export class GodBeastSkillUpPopup extends QF_Window<'Temple/GodBeastSkillUp'> {
  private site = 0;
  private skillId = 0;

  constructor() {
    super('Temple/GodBeastSkillUp');
    const { view } = this;
    view.getChild('btn_Up_ltx').onClick(this, this.raiseLevel);
    for (const name of ['btn_Get_ltx', 'com_cost'] as const)
      view.getChild(name).onClick(this, () => this.cost && this.showSource(false));
  }

  /** Opens the sources of the cost item. When the player goes to one of them, this window closes too. */
  private showSource(withCount: boolean): void {
    const close = (sources: ItemAccessPopup | null) => sources?.onClickGoTo(this, this.closeInterface);
    showSource(this.cost, withCount, Callback.of(null, close));
  }

  private get level(): number {
    return CharData.mount.SkillAry[this.site] ?? 0;
  }

  /** Price of the next level; empty at the highest one. A skill that is not learned yet is shown at level 1. */
  private get cost(): string {
    return TemplateReader.getTemplateById(TemplateReader.HORSESKILL, Math.max(this.level, 1) + 1)?.cost ?? '';
  }

  override onDisplay(record: GodBeastSkillData): boolean {
    super.onDisplay(record);
    this.site = record.site;
    this.skillId = record.skillId;
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerMountUpSkillReq, this, this.update);
    this.update();
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Describes the skill at its present and its next level, and shows what the next level costs. */
  private update(): void {
    const { view, skillId, cost } = this;
    const shownLevel = Math.max(this.level, 1);
    const isHighestLevel = !cost;
    const unfinishedPage = this.level ? Page.CAN_RISE : Page.NOT_LEARNED;
    view.setPage('c_Show', isHighestLevel ? Page.HIGHEST : unfinishedPage);
    const skill = view.getChild('com_skill');
    skill.setPage('c_max', isHighestLevel);
    drawSkill(skill.getChild('comSlot'), skillId, shownLevel);
    view.getChild('text_SkillName').text = skillName(skillId);
    view.getChild('text_lv_now').text = TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, shownLevel);
    view.getChild('text_lv_after').text = TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, shownLevel + 1);
    view.getChild('com_SkillDesc1').getChild('title').text = HeroData.getSkillCommonDesc(skillId, shownLevel);
    view.getChild('com_SkillDesc2').getChild('title').text = HeroData.getSkillCommonDesc(skillId, shownLevel + 1);
    if (isHighestLevel) return;
    const price = view.getChild('com_cost');
    ComSlot.setComSlot(price.getChild('icon'), cost, false).setOnClick(false);
    price.title = ComFunConfig.frameColorCurrItem2(cost);
  }

  private raiseLevel(): void {
    if (canPay(this.cost)) PlayerLogic.sendMountUpSkill(this.site + 1, this.level + 1);
    else this.showSource(true);
  }
}

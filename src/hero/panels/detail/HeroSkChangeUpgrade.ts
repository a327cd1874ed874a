import { num } from '../../../core/num';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { Look, showSkillOf } from '../shared/skillCell';
import type { HeroSkChangeUpgradeParam } from './skillRecords';

/** Window that opens when two heroes have exchanged a skill. */
export class HeroSkChangeUpgrade extends QF_Window<'Hero3/com_upgrade_skillchange'> {
  constructor() {
    super('Hero3/com_upgrade_skillchange', { mode: 'full' });
    this.view.getChild('lod_point2').onClick(this, this.closeInterfaceAndRestore);
  }

  /** Shows the skills that the two heroes of the reply `record.resp` have given to each other. */
  override onDisplay(record: HeroSkChangeUpgradeParam): boolean {
    const { resp: exchange } = record;
    if (!exchange) return false;
    super.onDisplay(record);
    const { view } = this;
    view.getChild('ani_flash').playOnce();
    const skillPlace = exchange.skillIndex - 1;
    showOwnSkill(view.getChild('btn_skill1'), num(exchange.heroUid), skillPlace);
    showOwnSkill(view.getChild('btn_skill2'), num(exchange.resonanceUid), skillPlace);
    return true;
  }
}

/** Ids of a hero's own battle skills. */
function battleSkillsOf({ id, potential }: HeroDataClass): string[] {
  // "0:attack,1:skill|skill|…,2:skill|…": the second entry has the battle skills.
  const skillsByKind = TemplateReader.getHeroTemplateById(id, potential)?.sk ?? '';
  const [, battleSkills = ''] = skillsByKind.split(',')[1]?.split(':') ?? [];
  return battleSkills.split('|');
}

/** Shows the hero's own skill, which the other hero uses during the exchange. */
function showOwnSkill(cell: UiOf<'Hero3/skill_cell'>, uid: number, place: number): void {
  const hero = HeroData.getHeroByUid(uid);
  cell.visible = !!hero;
  if (!hero) return;
  const skill = Number(battleSkillsOf(hero)[place]) || 0;
  const level = hero.FSkLv[place];
  showSkillOf(cell, hero.id, skill, level, level < 1 ? Look.locked : Look.learned);
  cell.offAll(cell);
  cell.onClick(cell, () => ComSlot.ShowItemInfo(ComSlot.SKILL, skill, level));
}

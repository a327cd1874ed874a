import { num } from '../../../core/num';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import { Look, showSkillOf } from '../shared/skillCell';
import type { HeroSkChangeUpgradeParam } from './skillRecords';

/** Window that opens when two heroes have exchanged a skill. */
export class HeroSkChangeUpgrade extends QF_Window<'Hero3/com_upgrade_skillchange'> {
  constructor() {
    super('Hero3/com_upgrade_skillchange', { mode: 'full' });
    this.view.getChild('lod_point2').onClick(this, this.closeInterfaceAndRestore);
  }

  override onDisplay(record: HeroSkChangeUpgradeParam): boolean {
    const { resp } = record;
    if (!resp) return false;
    super.onDisplay(record);
    const { view } = this;
    view.getChild('ani_flash').setPlaySettings(0, -1, 1);
    view.getChild('ani_flash').playing = true;
    showOwnSkill(view.getChild('btn_skill1'), num(resp.heroUid), resp.skillIndex - 1);
    showOwnSkill(view.getChild('btn_skill2'), num(resp.resonanceUid), resp.skillIndex - 1);
    return true;
  }
}

/** Shows the hero's own skill, which the other hero uses during the exchange. */
function showOwnSkill(cell: UiOf<'Hero3/skill_cell'>, uid: number, place: number): void {
  const hero = HeroData.getHeroByUid(uid);
  cell.visible = !!hero;
  if (!hero) return;
  const sk = TemplateReader.getHeroTemplateById(hero.id, hero.potential)?.sk ?? '';
  const skill = Number(sk.split(',')[1]?.split(':')[1]?.split('|')[place]) || 0;
  const level = hero.FSkLv[place];
  showSkillOf(cell, hero.id, skill, level, level < 1 ? Look.locked : Look.learned);
  cell.offAll(cell);
  cell.onClick(cell, () => ComSlot.ShowItemInfo(ComSlot.SKILL, skill, level));
}

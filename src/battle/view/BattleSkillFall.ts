import { Callback } from '../../engine/Callback';
import { Pool } from '../../engine/Pool';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { BattleDis } from './BattleDis';

const SIGN = 'BattleSkillFall';

/** The banner of a connect skill over one of those who join in it. */
export class BattleSkillFall extends BattleDis<UiOf<'Battle/Com_LxSkill'>> {
  private readonly playEndHandle = Callback.of(this, this.clean, [], false);

  constructor() {
    super();
    this.disobject = UiPackage.create('Battle', 'Com_LxSkill') as UiOf<'Battle/Com_LxSkill'>;
    this.disobject.touchable = false;
  }

  static play(parent: UiComponent, country: number, name: string, isAtt: boolean, x: number, y: number): BattleSkillFall {
    const banner = Pool.take(SIGN, () => new BattleSkillFall());
    const { disobject: view } = banner;
    view.getChild('text_skillname').text = name;
    view.getController('c_country').selectedIndex = country;
    view.getController('c_type').selectedIndex = isAtt ? 0 : 1;
    view.setXY(x - view.width / 2, y - view.height + 35);
    parent.addChild(view);
    banner.taken();
    view.getTransition('ani_skill').play(banner.playEndHandle);
    return banner;
  }

  clean(): void {
    if (!this.givenBack()) return;
    this.disobject.getTransition('ani_skill').stop(true, false);
    this.disobject.removeFromParent();
    Pool.recover(SIGN, this);
  }
}

import { Callback } from '../../engine/Callback';
import { Pool } from '../../engine/Pool';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { BattleConfig } from '../sim/BattleConfig';
import { BattleDis } from './BattleDis';

const SIGN = 'BattleSkillName';

/** The name of a power skill, rising over the hero who prepares it. */
export class BattleSkillName extends BattleDis<UiOf<'Battle/Com_SkillName'>> {
  private readonly playEndHandle = Callback.of(this, this.clean, [], false);

  constructor() {
    super();
    this.disobject = UiPackage.create('Battle', 'Com_SkillName') as UiOf<'Battle/Com_SkillName'>;
    this.disobject.touchable = false;
  }

  static play(parent: UiComponent, name: string, x: number, y: number): BattleSkillName {
    const banner = Pool.take(SIGN, () => new BattleSkillName());
    const { disobject: view } = banner;
    view.getChild('text_skillname').text = name;
    view.setXY(x - view.width / 2, y - view.height);
    parent.addChild(view);
    banner.taken();
    const transition = view.getTransition('ani_skillname');
    transition.timeScale = BattleConfig.PLAY_SPEED_NOW;
    transition.play(banner.playEndHandle);
    return banner;
  }

  clean(): void {
    if (!this.givenBack()) return;
    this.disobject.getTransition('ani_skillname').stop(true, false);
    this.disobject.removeFromParent();
    Pool.recover(SIGN, this);
  }
}

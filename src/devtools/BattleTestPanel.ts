import type { BattleSetup } from '../battle/sim/types';
import { QF_Window } from '../ui/framework/QF_Window';
import { FigureView } from './FigureView';
import { SandboxView } from './SandboxView';
import { HeroSkillsView, SkillActionView } from './SkillViews';

/**
 * Development panel to view the animations of heroes and soldiers, edit skills and try out battles. Changed table rows
 * last until the game is restarted.
 */
export class BattleTestPanel extends QF_Window<'Battle/BattleTest'> {
  static _inst: BattleTestPanel | null = null;

  private readonly sandbox = new SandboxView(this.view.getChild('view4'));
  private readonly views: readonly object[] = [
    new FigureView(this.view.getChild('view1')),
    new HeroSkillsView(this.view.getChild('view2')),
    new SkillActionView(this.view.getChild('view3')),
    this.sandbox,
  ];

  constructor() {
    super('Battle/BattleTest');
    BattleTestPanel._inst = this;
    this.view.getController('c1')!.on('change', this, this.showView);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.showView();
    return true;
  }

  /** Shows a battle setup from the server in the sandbox, if this panel is open. */
  view4_loadCom(setup: BattleSetup): void {
    if (this.parent && this.visible) this.sandbox.load(setup);
  }

  private showView(): void {
    const view = this.views[this.view.getController('c1')!.selectedIndex] as { show?(): void };
    view.show?.();
  }
}

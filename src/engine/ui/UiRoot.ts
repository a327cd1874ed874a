/*
 * Adds a component to the stage on import and resizes it with the stage.
 */
import { stage } from '../Stage';
import { UiComponent } from './UiComponent';

/** The component that fills the stage. */
export class UiRoot extends UiComponent {
  constructor() {
    super();
    this.name = 'root';
    stage.root.addChild(this.node);
    // Sets the first size without waiting for a 'resize'.
    this.fit();
    stage.on('resize', this, this.fit);
  }

  private fit(): void {
    this.setSize(stage.width, stage.height);
  }
}

export const root = new UiRoot();

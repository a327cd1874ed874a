/*
 * Lists gifts with progress, using the `Com_rechargeWelfare` component for its layout.
 */
import { PlantformProgressList } from './PlantformProgressList';

export class PlantformRecharge extends PlantformProgressList {
  constructor() {
    super('Com_rechargeWelfare');
  }
}

/*
 * Lists gifts with progress, using the `Com_loginWelfare` component for its layout.
 */
import { PlantformProgressList } from './PlantformProgressList';

export class PlantformLogin extends PlantformProgressList {
  constructor() {
    super('Com_loginWelfare');
  }
}

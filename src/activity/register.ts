import { rechargeOffers } from '../ui/framework/rechargeOffers';
import { activityOffers } from './offers';

for (const [panel, worthShowing] of activityOffers) rechargeOffers.set(panel, worthShowing);

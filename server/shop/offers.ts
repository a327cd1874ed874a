// Loads the activities with offers for a limited time. Each has a file of its own.
import './paymentDays';
import './paymentRewards';
import './reducedGoods';
import './renewedPacks';
import './savingsFund';
import './timedPacks';
import './payFeedback';

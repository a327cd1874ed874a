import './mailRegister';
import './peopleRegister';

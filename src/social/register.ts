import './chatRegister';
import './mailRegister';
import './peopleRegister';

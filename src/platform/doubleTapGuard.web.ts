// Named imports are run at their first use, this one with the app: taps don't wait for the first question.
import './pageLayers';

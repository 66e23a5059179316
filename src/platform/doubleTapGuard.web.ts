// This module ignores accidental double taps. It must be loaded when the app starts.
import './pageLayers';

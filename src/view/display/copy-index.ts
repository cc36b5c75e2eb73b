/*
 * Starts the display page by mounting CopyIndex in #hide_box.
 */
import { createApp } from 'vue';
import '@/widgets/theme.css';
import CopyIndex from './CopyIndex.vue';
import './display.css';

createApp(CopyIndex).mount('#hide_box');

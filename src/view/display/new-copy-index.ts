/*
 * Mounts NewCopyIndex in #hide_box; display.css is imported after the theme.
 */
import { createApp } from 'vue';
import '@/widgets/theme.css';
import NewCopyIndex from './NewCopyIndex.vue';
import './display.css';

createApp(NewCopyIndex).mount('#hide_box');
